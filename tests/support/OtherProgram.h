#pragma once

#include "support/EventLoop.h"

#include <gtest/gtest.h>

// Its names clash with the toolkit's.
namespace x11
{
#include <X11/Xlib.h>
}
#undef KeyPress

/** A window that has the keyboard, on a connection of its own: window managers give the keyboard more readily to
   another window of the same program. */
class OtherProgram
{
public:
    OtherProgram()
    {
        x11::XMapWindow (display, window);
        EXPECT_TRUE (waitUntil (
            [this]
            {
                x11::XWindowAttributes attributes;
                x11::XGetWindowAttributes (display, window, &attributes);

                if (attributes.map_state == IsViewable)
                    x11::XSetInputFocus (display, window, RevertToParent, CurrentTime);

                return hasKeys();
            }));
    }

    ~OtherProgram() { x11::XCloseDisplay (display); }

    bool hasKeys() const
    {
        x11::Window focused = 0;
        int revertTo = 0;
        x11::XGetInputFocus (display, &focused, &revertTo);
        return focused == window;
    }

private:
    x11::Display* display = x11::XOpenDisplay (nullptr);
    x11::Window window = x11::XCreateSimpleWindow (display, x11::XDefaultRootWindow (display), 0, 0, 100, 100, 0, 0, 0);
};
