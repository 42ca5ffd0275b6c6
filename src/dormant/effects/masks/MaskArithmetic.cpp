#include "dormant/effects/support/PixelLoops.h"
#include "framework/core/SharedHelpers.h"
#include "framework/image/SxImageRgbaFloat.h"

namespace
{
float luminance (SxRgbaPixel p) { return 0.218f * p.red + 0.718f * p.green + 0.064f * p.blue; }

/** Black where a value lies further below the mean around it than the tolerance allows. */
uint8 thresholded (float value, float mean, float tolerance)
{
    return mean - (1 - toUnit (tolerance)) * 12.75f > value ? 0 : 255;
}

/** Writes result (source pixel, blurred pixel). */
template <class Raster, class Result>
void compareWithBlur (const Raster& source, Raster& dest, float radius, Result result)
{
    Raster blurred (source.width, source.height);
    Raster::fractionalBoxBlurInto (source, blurred, radius);
    pixelsOf (dest, source, blurred).forEach ([=] (auto& out, auto in, auto mean) { out = result (in, mean); });
}
}

SxImageAlphaByte::SxImageAlphaByte (const SxImageRgbaBytes& source) { assignGreyFromRgba (source); }

void SxImageAlphaByte::mixWith (const SxImageAlphaByte& other, float amount)
{
    pixelsOf (*this, other)
        .forEach ([share = (int) (toUnit (amount) * 256)] (uint8& own, uint8 in)
                  { own = mixBytesFixed (own, in, share); });
}

void SxImageAlphaByte::multiplyByMask (const SxImageAlphaByte& other, const SxRect* rect)
{
    pixelsOf (*this, other)
        .within (rect)
        .forEach ([] (uint8& own, uint8 in) { own = toByte ((float) in / 255 * own); });
}

void SxImageAlphaByte::lightenBy (const SxImageAlphaByte& base, const SxImageAlphaByte& source, float strength)
{
    pixelsOf (*this, base, source)
        .blend ([strength] (uint8& own, uint8 a, uint8 s)
                { own = mixBytesFixed (own, jmax (a, toByte (s * strength)), (int) ((float) s / 255 * 256)); });
}

void SxImageAlphaByte::fade (float amount)
{
    applyTable (makeByteTable ([amount] (int value) { return (float) value * (1 - amount); }), *this, *this);
}

void SxImageAlphaByte::otsuThreshold()
{
    std::array<int64, 256> counts {};
    pixelsOf (*this).inOrder ([&counts] (uint8 value) { ++counts[value]; });

    double total = 0, darkSum = 0, darkCount = 0;

    for (int level = 0; level < 256; ++level)
        total += (double) (level * counts[(size_t) level]);

    float largestVariance = 0;
    int threshold = 0;

    for (int level = 0; level < 256; ++level)
    {
        darkCount += (double) counts[(size_t) level];
        darkSum += (double) (level * counts[(size_t) level]);
        const double lightCount = (double) getNumPixels() - darkCount;

        if (darkCount == 0 || lightCount == 0)
            continue;

        const double gap = (float) (darkSum / darkCount) - (float) ((total - darkSum) / lightCount);

        if (const auto variance = (float) (darkCount * lightCount * gap * gap); variance > largestVariance)
        {
            largestVariance = variance;
            threshold = level;
        }
    }

    thresholdBand (0, threshold + 1, 255);
}

void SxImageAlphaByte::thresholdBand (int low, int high, uint8 value)
{
    applyTable (makeByteTable ([=] (int level) { return level >= low && level < high ? value : 255 - value; }), *this,
                *this);
}

void SxImageAlphaByte::ditherFalloff (int low, int high)
{
    const float range = high == low ? 0.0001f : (float) high - (float) low;

    pixelsOf (*this).inOrder (
        [range] (uint8& value)
        { value = toByte ((randomUnitFloat() - 0.5f) * 3 + (1 - squared (1 - toUnit (1 - value / range))) * 255); });
}

void SxImageAlphaByte::adaptiveThresholdInto (SxImageAlphaByte& dest, float radius, float tolerance) const
{
    compareWithBlur (*this, dest, radius,
                     [tolerance] (uint8 value, uint8 mean) { return thresholded (value, mean, tolerance); });
}

void SxImageRgbaBytes::adaptiveThresholdInto (SxImageRgbaBytes& dest, float radius, float tolerance) const
{
    compareWithBlur (*this, dest, radius,
                     [tolerance] (SxRgbaPixel p, SxRgbaPixel mean)
                     { return greyPixel (p.alpha, thresholded (luminance (p), luminance (mean), tolerance)); });
}

void SxImageAlphaByte::localMeanRatio (SxImageAlphaByte& dest, float radius, float gamma) const
{
    compareWithBlur (*this, dest, radius,
                     [] (uint8 value, uint8 mean)
                     { return toByte ((float) value / (float) jmax<int> (mean, 1) * 255); });
    dest.applyLevels (120, 255, 0.5f * gamma - 0.1f, 1);
}

void SxImageRgbaFloat::lightnessToMask (SxImageAlphaByte& mask) const
{
    pixelsOf (mask, *this)
        .forEach ([] (uint8& out, const SxRgbaFloatPixel& lab) { out = toByte (lab.red / 100 * 255); });
}

void SxImageRgbaFloat::lightnessFromMask (const SxImageAlphaByte& mask)
{
    pixelsOf (*this, mask).forEach ([] (SxRgbaFloatPixel& lab, uint8 in) { lab.red = (float) in / 255 * 100; });
}
