#pragma once

#include "framework/image/SxImageAlphaByte.h"

// The exact median of the square of 2 * radius + 1 samples around each one, every channel for itself, in a time that
// does not depend on the radius (after Perreault and Hebert). The border goes on outside. Steps are bytes from row to
// row.

constexpr uint32 medianMemoryBudget = 0x80000;

/** Filters on all cores, in upright bands whose histograms take about the budget's bytes for each channel. Source and
    destination must not overlap. */
void medianFilterInBands (const uint8* source, uint8* dest, int width, int height, int sourceStep, int destStep,
                          int radius, int numChannels, uint32 memoryBudget = medianMemoryBudget);

/** One band. On a side that is not padded, and so is no edge of the raster, radius columns are read but not written. */
void medianFilterStripe (const uint8* source, uint8* dest, int width, int height, int sourceStep, int destStep,
                         int radius, int numChannels, bool padLeft, bool padRight);

/** Both masks have one size and may be the same. */
void medianFilterAlpha (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius);
