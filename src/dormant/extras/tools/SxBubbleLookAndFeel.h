#pragma once

#include "framework/core/toolkit.h"

/** Draws each item of a menu in the typeface that it names. */
class SxBubbleLookAndFeel : public LookAndFeel_V2
{
public:
    SxBubbleLookAndFeel();

    void drawPopupMenuItem (Graphics&, const Rectangle<int>& area, bool isSeparator, bool isActive, bool isHighlighted,
                            bool isTicked, bool hasSubMenu, const String& text, const String& shortcutKeyText,
                            const Drawable* icon, const Colour* textColour) override;
};
