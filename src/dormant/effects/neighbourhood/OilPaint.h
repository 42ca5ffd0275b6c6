#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** The pixels of a neighbourhood, by their intensity. */
struct IntensityBins
{
    std::array<int, 256> counts {};
    std::array<std::array<int, 3>, 256> sums {}; // red, green, blue
};

/** Gives the pixel the mean of the bins' mean colours, each weighted by (its count / the largest count) ^ exponent. */
void pickWeightedIntensityColour (const IntensityBins& bins, float exponent, SxRgbaPixel& pixel);

/** Oil paint whose neighbourhood is the brush mask, scaled to the size, where it is 128 or more. */
void weightedMaskFilter (SxImageRgbaBytes& image, const SxImageAlphaByte& brushMask, float size);
