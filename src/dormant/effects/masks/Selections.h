#pragma once

#include "framework/core/SxRgbaPixel.h"

// Weights from 0 to 1 by a pixel's brightness, the mean of its colours as 0 to 1.

float pixelBrightness (SxRgbaPixel pixel);

/** A smooth bump: 0 at low and high, 1 half-way. */
float pixelBandWeight (SxRgbaPixel pixel, float low, float high);

/** A smooth rise over the width that reaches 1 at the edge. */
float pixelHighlightWeight (SxRgbaPixel pixel, float edge, float width);
