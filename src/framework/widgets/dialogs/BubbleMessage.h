#pragma once

#include "framework/core/toolkit.h"

/** Shows a passing message in a bubble that points at the target. A click removes it early. */
void showBubbleMessage (Component* target, AttributedString text, Point<float> offset, int milliseconds);
