#pragma once

#include "framework/core/toolkit.h"

// Ctrl+S saves the project alone. An editor that holds a part of it says so, rather than leave the user in the belief
// that the work at hand has been saved.

inline bool isSaveKey (const KeyPress& key)
{
    return key.getModifiers().isCommandDown() && ! key.getModifiers().isAltDown()
           && CharacterFunctions::toLowerCase ((juce_wchar) key.getKeyCode()) == 's';
}

/** @param button  that puts the work into the project
    @param work    what is edited, in one word */
inline String explainSaveKey (const String& button, const String& work)
{
    return "Press " + button + " first: Ctrl+S saves the project, not the " + work + " that you are editing.";
}
