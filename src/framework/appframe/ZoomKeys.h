#pragma once

#include "framework/core/toolkit.h"

/** The keys that zoom in every window, the one that menus name first: 1 for in, -1 for out, 0 for the whole picture. */
inline std::vector<KeyPress> getZoomKeys (int direction)
{
    constexpr int numberPadMinusAsReported = 0xad; // the toolkit leaves that key of the pad untranslated
    const auto plain = [] (int key) { return KeyPress (key, 0, 0); };
    const auto with = [] (int modifier, int key) { return KeyPress (key, modifier, 0); };

    if (direction > 0)
        return { plain ('+'), with (ModifierKeys::shiftModifier, '+'), plain ('='), plain (KeyPress::numberPadAdd) };

    if (direction < 0)
        return { plain ('-'), with (ModifierKeys::shiftModifier, '_'), plain (KeyPress::numberPadSubtract),
                 plain (numberPadMinusAsReported) };

    return { with (ModifierKeys::commandModifier, '0'), with (ModifierKeys::commandModifier, KeyPress::numberPad0) };
}
