#include "dormant/effects/colour/HslRangeAdjustment.h"

#include "dormant/effects/colour/HueModels.h"
#include "dormant/effects/support/PixelLoops.h"

namespace
{
/** Where each range ends on the hue scale of 255; beyond the last one the reds start again. */
constexpr int rangeEnds[HslRangeAdjustment::numRanges] { 21, 64, 106, 149, 192, 234 };

int mixLevels (int from, int to, float t)
{
    return from == to ? from : (int) ((float) from * (1 - t) + (float) to * t);
}

/** The shorter way round the circle. */
int mixHues (int from, int to, float t)
{
    if (std::abs (from - to) <= 127)
        return mixLevels (from, to, t);

    (from < to ? from : to) += 255;
    return mixLevels (from, to, t) % 255;
}
}

void HslRangeAdjustment::reset()
{
    hue = lightness = saturation = {};
    overlap = 0;
}

void HslRangeAdjustment::buildTables()
{
    for (size_t range = 0; range < numRanges; ++range)
    {
        const int turn = toInt ((hue[0] + hue[range + 1]) * 255 / 360) % 255;
        const int lift = jlimit (-255, 255, toInt ((lightness[0] + lightness[range + 1]) * 127 / 100));
        const int boost = jlimit (-255, 255, toInt ((saturation[0] + saturation[range + 1]) * 255 / 100));

        for (int i = 0; i < 256; ++i)
        {
            const int turned = i + turn;
            hueTable[range][i] = turned < 0 ? turned + 255 : (turned > 255 ? turned - 255 : turned);
            lightnessTable[range][i] = lift < 0 ? (lift + 255) * i / 255 : (255 - i) * lift / 255 + i;
            saturationTable[range][i] = toByte ((boost + 255) * i / 255);
        }
    }
}

SxRgbaPixel HslRangeAdjustment::adjusted (SxRgbaPixel pixel) const
{
    int h = pixel.red, s = pixel.green, l = pixel.blue;
    rgbToHslRounded (h, s, l);

    const float reach = (float) (overlap / 100) * 21;
    int zone = 0;

    while (zone < numRanges && (float) h >= reach + (float) rangeEnds[zone])
        ++zone;

    const bool isMixed = zone < numRanges && reach > 1 && (float) h > (float) rangeEnds[zone] - reach;
    const float t = isMixed ? ((float) (h - rangeEnds[zone]) + reach) / (2 * reach) : 0;
    const int own = zone % numRanges, next = isMixed ? (zone + 1) % numRanges : own;

    h = mixHues (hueTable[own][h], hueTable[next][h], t);
    s = mixLevels (saturationTable[own][s], saturationTable[next][s], t);
    l = mixLevels (lightnessTable[own][l], lightnessTable[next][l], t);
    hslToRgbRounded (h, s, l);
    return { pixel.alpha, toByte (h), toByte (s), toByte (l) };
}

void HslRangeAdjustment::apply (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest)
{
    buildTables();
    pixelsOf (dest, source).forEach ([this] (SxRgbaPixel& out, SxRgbaPixel in) { out = adjusted (in); });
}

void adjustSaturation (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float amount)
{
    HslRangeAdjustment adjustment;
    adjustment.saturation[0] = amount * 100;
    adjustment.apply (source, dest);
}

void adjustPixelSaturation (SxRgbaPixel& pixel, float amount)
{
    thread_local std::unique_ptr<HslRangeAdjustment> kept;

    if (kept == nullptr || kept->saturation[0] != amount * 100)
    {
        kept = std::make_unique<HslRangeAdjustment>();
        kept->saturation[0] = amount * 100;
        kept->buildTables();
    }

    pixel = kept->adjusted (pixel);
}
