#pragma once

#include "dormant/effects/support/Plane.h"
#include "framework/image/SxImageAlphaByte.h"

/** One float for each pixel: heights, mostly. Rectangles limit what is written, not what is read, and source and
    destination may be the same plane. */
class SxFloatPlane : public Plane<float>
{
public:
    using Plane::Plane;

    std::unique_ptr<SxFloatPlane> createCopy() const { return std::make_unique<SxFloatPlane> (*this); }

    /** The mean of the square around each pixel; the radius is rounded and at least 1. */
    static void boxBlurInto (const SxFloatPlane& source, SxFloatPlane& dest, float radius,
                             const SxRect* rect = nullptr);

    /** The same with raised-cosine weights; a radius that rounds to 0 or less copies. */
    static void cosineWindowBlurInto (const SxFloatPlane& source, SxFloatPlane& dest, float radius,
                                      const SxRect* rect = nullptr);

    /** Moves the values under the brush towards 1. The mask may be null. */
    void paintDab (const SxImageAlphaByte* mask, const SxPoint& point, float strength, SxBrush& brush);
};
