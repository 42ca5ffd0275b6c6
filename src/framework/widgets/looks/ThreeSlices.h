#pragma once

#include "framework/core/toolkit.h"

/** Draws a band of two end pictures, at half their pixel width, and a stretched middle, with the opacity that is set.
    Pictures that are missing are left out. */
void drawThreeSlices (Graphics&, const Image& left, const Image& middle, const Image& right, Rectangle<int> area);
