#include "dormant/effects/colour/Tints.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
SxRgbaPixel mixedByTables (SxRgbaPixel from, SxRgbaPixel to, uint8 share)
{
    const auto& tables = buildBlendTables();
    return mapColours ([&] (uint8 a, uint8 b) { return tables.complement[share][a] + tables.scale[share][b]; }, from,
                       to);
}

SxRgbaPixel tintedByTables (SxRgbaPixel pixel, SxRgbaPixel colour, uint8 strength)
{
    const auto& ramps = buildTintTables();
    const auto sum = (size_t) colourSum (pixel);
    const bool isDark = sum <= TintTables::lastDarkSum;
    const auto tint = mixedByTables (greyPixel (255, isDark ? 0 : 255), colour,
                                     toByte (isDark ? ramps.rising[sum] : ramps.falling[sum]));
    return mixedByTables (pixel, tint, strength);
}
}

const BlendTables& buildBlendTables()
{
    static const auto tables = []
    {
        BlendTables built;

        for (size_t share = 0; share < 256; ++share)
        {
            const float t = (float) share / 255;
            built.scale[share] = makeByteTable ([t] (int value) { return (float) value * t; });
            built.complement[share] = makeByteTable ([t] (int value) { return (1 - t) * (float) value; });
        }

        return built;
    }();

    return tables;
}

const TintTables& buildTintTables()
{
    static const auto tables = []
    {
        TintTables built;

        for (size_t sum = 0; sum < built.rising.size(); ++sum)
        {
            built.rising[sum] = (float) sum / 765 * 2 * 255;
            built.falling[sum] = (1 - ((float) sum / 765 - 0.5f) * 2) * 255;
        }

        return built;
    }();

    return tables;
}

void blendPixelByTables (SxRgbaPixel& dest, SxRgbaPixel source) { dest = mixedByTables (dest, source, source.alpha); }

void blendPixelByTablesWithOpacity (SxRgbaPixel& dest, SxRgbaPixel source, int opacity)
{
    dest = mixedByTables (dest, source, (uint8) (jlimit (0, 256, opacity) * source.alpha >> 8));
}

void tintPixelByLightness (SxRgbaPixel& pixel, SxRgbaPixel colour, float amount)
{
    pixel = tintedByTables (pixel, colour, toByte (colour.alpha * amount));
}

void SxRgbaPixel::tintByLightness (SxRgbaPixel colour)
{
    *this = withAlpha (tintedByTables (*this, colour, colour.alpha), 255);
}

void SxRgbaPixel::tintTowardByLightness (SxRgbaPixel colour, float amount)
{
    *this = mixColours (*this, lightnessTint (*this, colour), amount);
}

void SxImageRgbaBytes::tintByLightness (SxRgbaPixel colour, float amount, const SxRect* rect)
{
    pixelsOf (*this).within (rect).forEach ([=] (SxRgbaPixel& p) { p.tintTowardByLightness (colour, amount); });
}

void SxImageRgbaBytes::screenTint (SxRgbaPixel colour, float amount)
{
    pixelsOf (*this).forEach (
        [=] (SxRgbaPixel& p)
        { p = mixColours (p, mixColours (greyPixel (255, 255), colour, 1 - greyOf (p) * (1.0f / 255)), amount); });
}

void SxImageRgbaBytes::duotone (SxRgbaPixel dark, SxRgbaPixel light)
{
    pixelsOf (*this).forEach ([=] (SxRgbaPixel& p)
                              { p = mixColours (withAlpha (dark, p.alpha), light, greyOf (p) * (1.0f / 255)); });
}

void SxImageRgbaBytes::tintByMask (const SxImageAlphaByte& mask, SxRgbaPixel colour)
{
    pixelsOf (*this, mask)
        .blend (
            [colour] (SxRgbaPixel& p, uint8 m)
            {
                p = mixColours (p, mapColours ([] (int a, int b) { return a * b >> 8; }, p, colour),
                                (float) (m * colour.alpha >> 8) / 255);
            });
}
