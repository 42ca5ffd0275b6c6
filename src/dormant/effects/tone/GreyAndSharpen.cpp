#include "dormant/effects/support/PixelLoops.h"

namespace
{
uint8 weightedGrey (SxRgbaPixel p, float redWeight, float greenWeight, float blueWeight)
{
    return toByte (p.red * redWeight + p.green * greenWeight + p.blue * blueWeight);
}

/** Writes sharpened (source pixel, blurred pixel); the blur is a mix of two with whole radii. */
template <class Raster, class Sharpened>
void sharpen (const Raster& source, Raster& dest, float radius, Sharpened sharpened)
{
    const float upper = jmax (1.0f, std::ceil (radius));
    Raster blurred (source.width, source.height);
    Raster::boxBlurInto (source, blurred, radius);

    if (upper != radius)
    {
        Raster stronger (source.width, source.height);
        Raster::boxBlurInto (source, stronger, upper);
        blurred.mixWith (stronger, toUnit (1 - (upper - radius)));
    }

    pixelsOf (dest, source, blurred).forEach ([=] (auto& out, auto in, auto soft) { out = sharpened (in, soft); });
}

auto awayFromBlur (float amount)
{
    return [amount] (int value, int blurred) { return toByte ((float) (value - blurred) * amount + (float) value); };
}
}

void SxImageRgbaBytes::mixTowardsWeightedGrey (const SxImageRgbaBytes& source, float redWeight, float greenWeight,
                                               float blueWeight, float amount, const SxRect* rect)
{
    pixelsOf (*this, source)
        .within (rect)
        .forEach (
            [=] (SxRgbaPixel& out, SxRgbaPixel in) {
                out =
                    mixPixels (in, greyPixel (in.alpha, weightedGrey (in, redWeight, greenWeight, blueWeight)), amount);
            });
}

void SxImageAlphaByte::setFromWeightedGrey (const SxImageRgbaBytes& source, float redWeight, float greenWeight,
                                            float blueWeight, const SxRect* rect)
{
    pixelsOf (*this, source)
        .within (rect)
        .forEach ([=] (uint8& out, SxRgbaPixel in) { out = weightedGrey (in, redWeight, greenWeight, blueWeight); });
}

void SxImageRgbaBytes::sharpenFractionalRadius (const SxImageRgbaBytes& source, float amount, float radius)
{
    sharpen (source, *this, radius,
             [amount] (SxRgbaPixel in, SxRgbaPixel soft) { return mapColours (awayFromBlur (amount), in, soft); });
}

void SxImageAlphaByte::sharpenFractionalRadius (const SxImageAlphaByte& source, float amount, float radius)
{
    sharpen (source, *this, radius, awayFromBlur (amount));
}
