#pragma once

#include "framework/core/toolkit.h"

#include <gtest/gtest.h>

/** Draws a row of a menu in each of its states: no two of them may look the same. */
inline void expectMenuRowsToDiffer (LookAndFeel& look, bool showsShortcuts)
{
    StringArray states { "plain", "separator", "disabled", "highlighted", "ticked", "submenu" };
    std::map<std::vector<uint32>, String> seen;

    if (showsShortcuts)
        states.add ("shortcut");

    for (auto& state : states)
    {
        Image row (Image::ARGB, 200, 24, true);
        Graphics g (row);
        look.drawPopupMenuBackground (g, 200, 24);
        look.drawPopupMenuItem (g, row.getBounds(), state == "separator", state != "disabled", state == "highlighted",
                                state == "ticked", state == "submenu", "Undo", state == "shortcut" ? "F1" : "", nullptr,
                                nullptr);
        std::vector<uint32> pixels;

        for (int i = 0; i < 200 * 24; ++i)
            pixels.push_back (row.getPixelAt (i % 200, i / 200).getARGB());

        EXPECT_EQ (seen.emplace (pixels, state).first->second, state);
    }
}
