#pragma once

#include "framework/core/SxPoint.h"

/** Cubic convolution (parameter -0.5) for distances from 0 to 2. */
inline float cubicConvolutionWeight (float x)
{
    const auto a = std::abs (x);
    return a < 1 ? 1.5f * a * a * a - 2.5f * a * a + 1 : -0.5f * a * a * a + 2.5f * a * a - 4 * a + 2;
}

/** A smooth value between p1 (t = 0) and p2 (t = 1). */
inline float interpolateFourPointsSmooth (float t, float p0, float p1, float p2, float p3)
{
    const auto f = t * t * (3 - 2 * t), r = 1 - t;
    const auto a = p0 + (p2 - p0) * (t + 1) / 2 + (p1 - (p0 + p2) / 2) * (1 - t * t * t);
    const auto b = p1 + (p3 - p1) * t / 2 + (p2 - (p1 + p3) / 2) * (1 - r * r * r);
    return a * (1 - f) + b * f;
}

/** The same for both coordinates; the attributes of the result stay. */
inline void interpolatePointsSmooth (SxPoint& result, const SxPoint& p0, const SxPoint& p1, const SxPoint& p2,
                                     const SxPoint& p3, float t)
{
    result.x = interpolateFourPointsSmooth (t, p0.x, p1.x, p2.x, p3.x);
    result.y = interpolateFourPointsSmooth (t, p0.y, p1.y, p2.y, p3.y);
}
