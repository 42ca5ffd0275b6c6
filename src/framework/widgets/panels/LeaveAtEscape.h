#pragma once

#include "framework/widgets/base/SxComponent.h"

/** For the keyPressed of a modal panel: Escape leaves it as a click beside it does, which may delete it. */
inline bool leaveAtEscape (SxComponent& panel, const KeyPress& key)
{
    if (key != KeyPress::escapeKey)
        return false;

    panel.mouseUpAttemptWhenModal();
    return true;
}
