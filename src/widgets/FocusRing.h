#pragma once

#include "core/toolkit.h"

/** Remembers whether a control got the keyboard focus by the keyboard, and draws a thin ring then. A click gives the
    focus without a ring. */
class FocusRing
{
public:
    void gained (Component::FocusChangeType cause) { shown = cause != Component::focusChangedByMouseClick; }
    void draw (Graphics&, const Component&, Rectangle<float> area, float cornerSize) const;

private:
    bool shown = false;
};
