#pragma once

#include "dormant/effects/regions/RegionForest.h"
#include "dormant/effects/support/Plane.h"

// Regions of similar colour. Sigma smooths the picture first, a larger k gives larger regions, and regions below the
// minimum size join a neighbour.

/** One channel while it is smoothed. */
struct FloatPlane : Plane<float>
{
    using Plane::Plane;

    /** Convolves the rows with a symmetric kernel, given from its middle on, and writes them as the columns of a plane
       of height x width. The border goes on outside. */
    void convolveEvenTransposed (FloatPlane& dest, const std::vector<float>& halfKernel) const;

    FloatPlane smooth (float sigma) const;
};

using RgbBytePlane = Plane<std::array<uint8, 3>>;

/** Makes the magnitudes of the whole kernel sum to 1. */
void normaliseKernel (std::vector<float>& halfKernel);

/** Each root gets its region's mean colour, opaque, or a random one with alpha 0. */
RegionForest segmentRgbPlane (const RgbBytePlane& plane, float sigma, float k, int minimumSize, int& regionCount,
                              bool randomColours);

RgbBytePlane segmentRgbPlaneToImage (const RgbBytePlane& plane, float sigma, float k, int minimumSize, int& regionCount,
                                     bool randomColours);

/** The noise generator picks each region's colour; with an empty palette they keep their means. */
RgbBytePlane segmentRgbPlaneWithPalette (const RgbBytePlane& plane, float sigma, float k, int minimumSize,
                                         int& regionCount, const std::vector<SxRgbaPixel>& palette);
