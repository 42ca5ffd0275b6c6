#pragma once

#include "framework/core/toolkit.h"

/** Lends the keyboard focus to a dialog and gives it back to whoever had it. */
class DialogFocus
{
public:
    void moveTo (Component& target)
    {
        previous = Component::getCurrentlyFocusedComponent();
        target.grabKeyboardFocus();
    }

    void giveBack()
    {
        if (previous != nullptr && previous->isShowing())
            previous->grabKeyboardFocus();
        else
            Component::unfocusAllComponents();
    }

private:
    Component::SafePointer<Component> previous;
};
