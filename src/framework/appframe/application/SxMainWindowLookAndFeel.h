#pragma once

#include "framework/widgets/looks/SxMainLookAndFeel.h"

/** The program's look with the main window's own menus. */
class SxMainWindowLookAndFeel : public SxMainLookAndFeel
{
public:
    SxMainWindowLookAndFeel();

    void drawBubble (Graphics&, BubbleComponent&, const Point<float>& tip, const juce::Rectangle<float>& body) override;
    void drawPopupMenuBackground (Graphics&, int width, int height) override;
    void drawPopupMenuItem (Graphics&, const juce::Rectangle<int>& area, bool isSeparator, bool isActive,
                            bool isHighlighted, bool isTicked, bool hasSubMenu, const String& text,
                            const String& shortcutKeyText, const Drawable* icon, const Colour* textColour) override;
    void drawPopupMenuUpDownArrow (Graphics&, int width, int height, bool isScrollUpArrow) override;
    void drawMenuBarBackground (Graphics&, int width, int height, bool isMouseOverBar, MenuBarComponent&) override;
    void drawMenuBarItem (Graphics&, int width, int height, int itemIndex, const String& itemText, bool isMouseOverItem,
                          bool isMenuOpen, bool isMouseOverBar, MenuBarComponent&) override;
};
