#pragma once

#include "framework/core/toolkit.h"

/** A picture of one channel that says how much of each pixel the path covers; drawn on all cores. */
Image drawCoverage (const Path&, const AffineTransform& toPixels, int width, int height);
