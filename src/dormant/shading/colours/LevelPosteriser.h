#pragma once

#include "framework/image/SxImageRgbaBytes.h"

#include <bitset>

/** Reduces all four channels to one set of 2 to 256 levels that suits the picture; 0 and 255 are always among them.
    The dither is a chequerboard. */
void posteriseLevels (SxImageRgbaBytes& picture, int maxLevels, bool dither);

// Its steps. Nearness is measured in linear light.

using LevelHistogram = std::array<double, 256>;
using LevelSet = std::bitset<256>;

/** Of all channels together; colours count as much as they are opaque. */
void accumulateLevelHistogram (const SxImageRgbaBytes& picture, LevelHistogram&);

/** Moves each inner level to the mean of the values nearest to it, and drops those that have none. */
void refineLevels (const LevelHistogram&, LevelSet&);

void applyLevelTables (SxImageRgbaBytes& picture, const LevelSet&, bool dither);
