#pragma once

#include "framework/core/toolkit.h"

/** Takes positions along an axis, 0 to 1 across the page, to new ones. The slope tells how much a length there grows.
 */
class WarpMap
{
public:
    /** The identity. */
    WarpMap()
        : WarpMap (0, 1)
    {
    }

    /** offset + scale * x */
    WarpMap (float offset, float scale)
        : points { { 0, offset }, { 1, offset + scale } }
    {
    }

    /** Straight lines between two or more points, x ascending from 0 to 1. */
    explicit WarpMap (std::vector<Point<float>> breakpoints)
        : points (std::move (breakpoints))
    {
    }

    /** A smooth map, the same from both ends: lengths are multiplied by k in the middle and in a band at either end,
       and by more in between. */
    static WarpMap makeWarpMap (float k, float band);

    /** Multiplies all lengths by k, about the middle. */
    static WarpMap uniformMap (float k) { return { (1 - k) / 2, k }; }

    /** Multiplies one interval by k and keeps the proportion of the space before and after it. */
    static WarpMap openingMap (float start, float size, float k);

    float apply (float x) const;
    float getSlope (float x) const;

    bool isSmooth() const { return smooth != nullptr; }
    const std::vector<Point<float>>& getBreakpoints() const { return points; }

private:
    struct Smooth;

    size_t findSegment (float x) const;

    std::vector<Point<float>> points;
    std::shared_ptr<const Smooth> smooth;
};
