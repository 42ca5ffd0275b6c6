#pragma once

#include "framework/core/toolkit.h"

/** Draws combo boxes, their menus and bubbles. */
class SxComboBoxLookAndFeel : public LookAndFeel_V2
{
public:
    SxComboBoxLookAndFeel();

    bool fontPreview = false; /**< menu items are drawn in the installed font that they name */

    void drawBubble (Graphics&, BubbleComponent&, const Point<float>& tip, const Rectangle<float>& body) override;

    void drawPopupMenuBackground (Graphics&, int width, int height) override;
    void drawPopupMenuItem (Graphics&, const Rectangle<int>& area, bool isSeparator, bool isActive, bool isHighlighted,
                            bool isTicked, bool hasSubMenu, const String& text, const String& shortcutKeyText,
                            const Drawable* icon, const Colour* textColour) override;
    Font getPopupMenuFont() override;
    void drawPopupMenuUpDownArrow (Graphics&, int width, int height, bool isScrollUpArrow) override;

    void drawComboBox (Graphics&, int width, int height, bool isButtonDown, int buttonX, int buttonY, int buttonW,
                       int buttonH, ComboBox&) override;
    Font getComboBoxFont (ComboBox&) override;
    PopupMenu::Options getOptionsForComboBoxPopupMenu (ComboBox&, Label&) override;
};
