#include "dormant/effects/colour/ColourSpaces.h"
#include "dormant/effects/equalise/HeContext.h"
#include "dormant/effects/support/PixelLoops.h"

namespace
{
int luminanceOf (SxRgbaPixel p) { return (int) (0.212671 * p.red + 0.71516 * p.green + 0.072169 * p.blue); }

/** Too dark to have a chromaticity: each bound is what makes one level of luminance. */
bool countsAsGrey (SxRgbaPixel p)
{
    return (p.red == p.green && p.green == p.blue) || (p.red < 6 && p.green < 2 && p.blue < 15);
}

SxRgbaPixel withChromaticityKept (SxRgbaPixel p, int level, bool desaturate)
{
    const int oldX = (int) (0.392453 * p.red + 0.37758 * p.green + 0.180423 * p.blue), oldY = jmax (1, luminanceOf (p));
    const int oldZ = (int) (0.009334 * p.red + 0.119193 * p.green + 0.950227 * p.blue);
    float x = (float) oldX / (float) (oldX + oldY + oldZ), y = (float) oldY / (float) (oldX + oldY + oldZ);

    level = jmax (0, level);
    const bool wasMoved = level > oldY && clampChromaticityToGamut (x, y, level, desaturate) != 0;
    const int newX = wasMoved ? toInt ((float) level * x / y) : oldX * level / oldY;
    const int newZ = wasMoved ? toInt ((1 - x - y) * (float) level / y) : oldZ * level / oldY;

    return { p.alpha, toByte (3.240479 * newX - 1.53715 * level - 0.498535 * newZ + 0.5),
             toByte (1.876992 * level - 0.969256 * newX + 0.041556 * newZ + 0.5),
             toByte (0.055648 * newX - 0.204043 * level + 1.057311 * newZ + 0.5) };
}

SxRgbaPixel withSaturationScaled (SxRgbaPixel p, int level)
{
    const int old = luminanceOf (p), above = jmax (p.red, p.green, p.blue) - old,
              below = std::abs (jmin (p.red, p.green, p.blue) - old);
    const auto room = [=] (int at) { return (float) jmin (above * at, (255 - at) * below); };
    return mapColours ([=, factor = room (level) / (room (old) + 1)] (int v)
                       { return (float) (v - old) * factor + (float) level; },
                       p);
}

SxRgbaPixel recoloured (SxRgbaPixel p, int level, int mode)
{
    const auto grey = greyPixel (p.alpha, toByte (level));

    if (mode == 4 || countsAsGrey (p))
        return grey;

    if (mode > 8)
        return p;

    auto result = mode < 4 ? withChromaticityKept (p, level, mode < 2) : withSaturationScaled (p, grey.red);

    if (mode >= 7)
        result = mixColours (result, grey, squared (squared (squared ((float) colourSum (p) / 765))));

    if (const int largest = jmax (p.red, p.green, p.blue);
        largest < 127 && (mode == 1 || mode == 3 || mode == 6 || mode == 8))
        result = mixColours (result, grey, std::pow ((float) (255 - largest) / 255, 3.0f));

    return result;
}

SxRgbaPixel outputPixel (SxRgbaPixel input, int sum, const HeParams& params)
{
    const int level = (sum + heUnit) / 128;

    if (params.clippingFieldOutput)
        return greyPixel (0, level < 0 ? 0 : (level > 255 ? 255 : 128));

    if (params.ioType == HeParams::Io::colour)
        return recoloured (input, level, params.colourMode);

    const int fine = jlimit (0, 65535, 2 * (sum + heUnit));
    const auto high = (uint8) (fine >> 8);
    return { 0, high, high, params.twoByteGreyOutput ? (uint8) fine : high };
}
}

void heWriteOutput (const HeImages& images, const HeParams& params, const HeBuffers& buffers)
{
    pixelsOf (*images.output, *images.input, buffers.accumulator)
        .forEach ([&params] (SxRgbaPixel& out, SxRgbaPixel in, int16 sum)
                  { out = withAlpha (outputPixel (in, sum, params), out.alpha); });
}
