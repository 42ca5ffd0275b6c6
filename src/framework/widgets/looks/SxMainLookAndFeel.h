#pragma once

#include "framework/core/toolkit.h"

/** The look of the program: dark, flat, one accent colour. Make it the toolkit's default look. */
class SxMainLookAndFeel : public LookAndFeel_V2
{
public:
    SxMainLookAndFeel();

    /** Silent while an overlay, slide-in panel or call-out is modal: a click beside those closes them. */
    void playAlertSound() override;

    void drawButtonBackground (Graphics&, Button&, const Colour& background, bool over, bool down) override;

    void drawLabel (Graphics&, Label&) override;
    void fillTextEditorBackground (Graphics&, int width, int height, TextEditor&) override;
    void drawTextEditorOutline (Graphics&, int width, int height, TextEditor&) override;

    void drawComboBox (Graphics&, int width, int height, bool isButtonDown, int buttonX, int buttonY, int buttonW,
                       int buttonH, ComboBox&) override;
    void positionComboBoxText (ComboBox&, Label&) override;

    void drawLinearSlider (Graphics&, int x, int y, int width, int height, float sliderPos, float minSliderPos,
                           float maxSliderPos, Slider::SliderStyle, Slider&) override;

    void drawFileBrowserRow (Graphics&, int width, int height, const File&, const String& name, Image* icon,
                             const String& size, const String& time, bool isDirectory, bool isSelected, int index,
                             DirectoryContentsDisplayComponent&) override;
    Button* createFileBrowserGoUpButton() override;

    void drawPopupMenuBackground (Graphics&, int width, int height) override;
    void drawPopupMenuItem (Graphics&, const Rectangle<int>& area, bool isSeparator, bool isActive, bool isHighlighted,
                            bool isTicked, bool hasSubMenu, const String& text, const String& shortcutKeyText,
                            const Drawable* icon, const Colour* textColour) override;
    Font getPopupMenuFont() override { return Font (14.0f); }
    int getPopupMenuBorderSize() override { return 4; }

    void drawScrollbar (Graphics&, ScrollBar&, int x, int y, int width, int height, bool vertical, int thumbStart,
                        int thumbSize, bool over, bool down) override;
    bool areScrollbarButtonsVisible() override { return false; }
    int getDefaultScrollbarWidth() override { return 12; }

    AlertWindow* createAlertWindow (const String& title, const String& message, const String& button1,
                                    const String& button2, const String& button3, MessageBoxIconType, int numButtons,
                                    Component* associatedComponent) override;
    void drawAlertBox (Graphics&, AlertWindow&, const Rectangle<int>& textArea, TextLayout&) override;
    int getAlertWindowButtonHeight() override { return 30; }
    Font getAlertWindowFont() override { return Font (14.0f); }
    Font getAlertWindowMessageFont() override { return Font (14.0f); }
    Font getAlertWindowTitleFont() override { return Font (16.0f, Font::bold); }

    void drawProgressBar (Graphics&, ProgressBar&, int width, int height, double progress, const String& text) override;
    void drawTooltip (Graphics&, const String& text, int width, int height) override;
    void drawCallOutBoxBackground (CallOutBox&, Graphics&, const Path&, Image& cachedImage) override;
    void drawStretchableLayoutResizerBar (Graphics&, int w, int h, bool isVerticalBar, bool over,
                                          bool dragged) override;
    void drawResizableWindowBorder (Graphics&, int w, int h, const BorderSize<int>&, ResizableWindow&) override;
};
