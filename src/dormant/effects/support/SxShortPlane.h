#pragma once

#include "dormant/effects/support/Plane.h"
#include "framework/image/SxImageAlphaByte.h"

/** Sixteen bits for each pixel: labels, or a mask with room for fractions. */
class SxShortPlane : public Plane<uint16>
{
public:
    using Plane::Plane;

    /** Each byte v becomes v * 256 + 255. */
    explicit SxShortPlane (const SxImageAlphaByte& mask)
        : Plane (mask.width, mask.height)
    {
        std::transform (mask.pixels, mask.pixels + getNumPixels(), pixels,
                        [] (int v) { return (uint16) (v * 256 + 255); });
    }

    /** As for masks. */
    static void boxBlurInto (const SxShortPlane& source, SxShortPlane& dest, float radius,
                             const SxRect* rect = nullptr);
};
