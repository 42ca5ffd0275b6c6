#pragma once

#include "framework/image/PixelArithmetic.h"

/** A pixel's hue, saturation and lightness from 0 to 255, without their fractions. No branches, so that the blends
    that use it become vector code. */
struct HslBytes
{
    HslBytes (uint8 h, uint8 s, uint8 l)
        : hue (h)
        , saturation (s)
        , lightness (l)
    {
    }

    [[gnu::always_inline]] explicit HslBytes (SxRgbaPixel p)
    {
        const int r = p.red, g = p.green, b = p.blue;
        const int high = jmax (r, g, b), low = jmin (r, g, b), chroma = high - low, sum = high + low;

        const int lean = high == r ? g - b : (high == g ? b - r : r - g);
        const float primary = high == r ? 0.0f : (high == g ? 2.0f : 4.0f); // in sixths of a turn
        const float angle = ((float) lean / (float) jmax (1, chroma) + primary) * (255.0f / 6);

        hue = (int16) (angle + (angle < 0 ? 255.0f : 0.0f));
        saturation = (int16) ((float) (chroma * 255) / (float) jmax (1, jmin (sum, 511 - sum)));
        lightness = (int16) (sum / 2);
    }

    [[gnu::always_inline]] SxRgbaPixel toPixel (uint8 alpha) const
    {
        // A channel lies above the lightness near its own hue and below it far away, with a ramp between.
        constexpr int third = 255 / 3;
        const float step = (float) (saturation * jmin ((int) lightness, 255 - lightness)) * (1.0f / (255 * third));
        const auto channel = [&] (int16 ramp)
        { return (uint8) (int) ((float) lightness + step * (float) jmax<int16> (-third, jmin<int16> (third, ramp))); };

        return { alpha, channel (2 * std::abs (2 * hue - 255) - 255), channel (255 - 4 * std::abs (hue - third)),
                 channel (255 - 4 * std::abs (hue - 2 * third)) };
    }

    int16 hue, saturation, lightness;
};
