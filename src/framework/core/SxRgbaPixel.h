#pragma once

#include "framework/core/toolkit.h"

/** One pixel, or a colour, with straight alpha. Packed into a 32-bit word alpha is the low byte: opaque black is
    0x000000FF. */
struct SxRgbaPixel
{
    constexpr SxRgbaPixel() = default;
    constexpr SxRgbaPixel (uint8 a, uint8 r, uint8 g, uint8 b)
        : alpha (a)
        , red (r)
        , green (g)
        , blue (b)
    {
    }
    constexpr explicit SxRgbaPixel (uint32 packed)
        : alpha ((uint8) packed)
        , red ((uint8) (packed >> 8))
        , green ((uint8) (packed >> 16))
        , blue ((uint8) (packed >> 24))
    {
    }

    constexpr uint32 getPacked() const
    {
        return (uint32) alpha | (uint32) red << 8 | (uint32) green << 16 | (uint32) blue << 24;
    }

    constexpr bool operator== (const SxRgbaPixel& other) const { return getPacked() == other.getPacked(); }
    constexpr bool operator!= (const SxRgbaPixel& other) const { return getPacked() != other.getPacked(); }

    /** Moves each of the four bytes towards the colour's by the share t, 0 to 1. */
    void blendToward (SxRgbaPixel colour, float t);

    uint8 alpha = 0, red = 0, green = 0, blue = 0;
};

static_assert (sizeof (SxRgbaPixel) == 4);
