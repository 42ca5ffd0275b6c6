#pragma once

#include "dormant/effects/support/Plane.h"

/** A picture's gradient, taken from whichever channel changes most. */
struct EdgeGradientPlanes
{
    static constexpr uint8 borderStrength = 5;

    Plane<uint8> gradientX, gradientY; // 128 means none
    Plane<uint8> edgeStrength;         // the gradient's length
};

// The 2 * halfWidth + 1 taps of a Gaussian with a peak of 255, and of its derivative.
std::vector<int> buildSmoothingKernel (float sigma, int halfWidth);
std::vector<int> buildDerivativeKernel (float sigma, int halfWidth);
