#pragma once

#include "framework/image/SxImageRgbaBytes.h"

using LevelCounts = std::array<int, 256>;

/** The grey levels of 100 x 100 samples, without the fully transparent ones. */
LevelCounts greyHistogramOfSample (const SxImageRgbaBytes& image);

/** Stretches the levels that the picture uses over the whole range; one that has none to speak of stays. */
void autoLevels (SxImageRgbaBytes& image, float strength, const SxRect* rect = nullptr);

/** The first level at which the running sum reaches the target; 0 when it never does. */
int histogramPercentile (const LevelCounts& counts, int target);
