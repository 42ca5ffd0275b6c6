#pragma once

#include "dormant/effects/support/Bytes.h"

/** The two parts of a mix of bytes: [share][value] is value * share / 255, and value * (1 - share / 255). */
struct BlendTables
{
    std::array<ByteTable, 256> scale, complement;
};

/** How much of a tint's colour shows at a sum of red, green and blue: it rises to the middle and falls again. */
struct TintTables
{
    static constexpr int lastDarkSum = 382;

    std::array<float, 766> rising, falling;
};

// Built on the first call, from any thread, and kept.
const BlendTables& buildBlendTables();
const TintTables& buildTintTables();

// Mix the source's colours in by its alpha; the destination's alpha stays. An opacity of 256 is full strength.
void blendPixelByTables (SxRgbaPixel& dest, SxRgbaPixel source);
void blendPixelByTablesWithOpacity (SxRgbaPixel& dest, SxRgbaPixel source, int opacity);

/** Tints by the colour's alpha times the amount; the pixel's alpha stays. */
void tintPixelByLightness (SxRgbaPixel& pixel, SxRgbaPixel colour, float amount);

/** The ramp from black over the colour to white, at the pixel's lightness and with its alpha. */
inline SxRgbaPixel lightnessTint (SxRgbaPixel pixel, SxRgbaPixel colour)
{
    constexpr int white = 3 * 255;
    const int sum = colourSum (pixel);
    const float share = (float) jmin (sum, white - sum) * (2.0f / white), end = sum <= white / 2 ? 0 : 255;

    // Half of the smallest step keeps the cutting from losing a level to the floats' rounding.
    const auto level = [=, start = end * (1 - share) + 0.5f / white] (int c)
    { return (uint8) (int) (start + (float) c * share); };
    return { pixel.alpha, level (colour.red), level (colour.green), level (colour.blue) };
}
