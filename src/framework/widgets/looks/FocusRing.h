#pragma once

#include "framework/core/toolkit.h"

/** Draws a thin ring around a control that was reached with the Tab key. */
class FocusRing
{
public:
    void gained (Component::FocusChangeType cause) { shown = cause == Component::focusChangedByTabKey; }
    void draw (Graphics&, const Component&, Rectangle<float> area, float cornerSize) const;

private:
    bool shown = false;
};
