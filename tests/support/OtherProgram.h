#pragma once

#include "support/EventLoop.h"

#include <gtest/gtest.h>

/** A window that has the keyboard as another program's would: the toolkit knows of no focus. */
struct OtherProgram : Component
{
    OtherProgram()
    {
        setSize (100, 100);
        setWantsKeyboardFocus (true);
        addToDesktop (ComponentPeer::windowHasTitleBar);
        setVisible (true);
        EXPECT_TRUE (waitUntil (
            [this]
            {
                grabKeyboardFocus();
                return hasKeyboardFocus (false);
            }));
        unfocusAllComponents();
    }

    bool hasKeys() const { return getPeer()->isFocused(); }
};
