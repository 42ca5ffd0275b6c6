#pragma once

#include "framework/core/toolkit.h"

#include <set>

/** A line of text in display order, its letters joined and its accents in place. Letters that the font lacks come from
    other fonts of the system. */
struct ShapedLine
{
    Path outline; // the line begins at x 0, its baseline is y 0
    float width = 0;
    std::set<juce_wchar> missing; // letters without an outline in any font; they are left out
};

ShapedLine shapeLine (const String& line, const Font&);
