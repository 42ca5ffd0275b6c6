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
SxRgbaPixel lightnessTint (SxRgbaPixel pixel, SxRgbaPixel colour);
