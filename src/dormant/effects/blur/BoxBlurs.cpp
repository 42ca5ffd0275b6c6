#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/support/SxFloatPlane.h"
#include "dormant/effects/support/SxShortPlane.h"
#include "framework/image/SquareWindows.h"

namespace
{
template <class Raster>
SquareWindows windowsOf (const Raster& source, const Raster& dest, float radius, const SxRect* rect = nullptr)
{
    return { jmin (source.width, dest.width), jmin (source.height, dest.height), radius, areaOf (rect, source, dest) };
}

/** Blurs a plane; meanOf (sum, 1 / count) makes the values. */
template <class Sum, class Raster, class Mean>
void blurPlane (const Raster& source, Raster& dest, float radius, const SxRect* rect, Mean meanOf)
{
    const Unchanged input (source, dest);
    const auto windows = windowsOf (source, dest, radius, rect);

    const auto write = [&] (int y, const Sum* sums, const double* inverseCounts)
    {
        std::transform (sums, sums + windows.area.getWidth(), inverseCounts, &pixelAt (dest, windows.area.left, y),
                        meanOf);
    };

    windows.template sum<Sum, 1> ([&] (int y) { return input->getRowPointer (y); }, write);
}

/** A row as alpha, then the three colours times alpha, for each pixel. */
struct WeightedRow
{
    int operator[] (int i) const { return i % 4 == 0 ? bytes[i] : bytes[i] * bytes[i - i % 4]; }

    const uint8* bytes;
};

/** Mixes the blurs at the two whole radii around the given one. */
template <class Raster, class Blur>
void blurBetweenWholeRadii (const Raster& source, Raster& dest, float radius, Blur blur)
{
    if (! (radius > 0))
        return copyPixels (source, dest);

    const float upper = std::ceil (radius), fraction = 1 - (upper - radius);

    if (! (fraction < 1)) // an infinite radius has none
        return blur (source, dest, upper);

    Raster stronger (dest.width, dest.height);
    blur (source, stronger, upper);
    blur (source, dest, std::trunc (radius));
    dest.mixWith (stronger, fraction);
}

template <class Raster>
void fractionalBlur (const Raster& source, Raster& dest, float radius)
{
    const auto boxBlur = [] (const Raster& from, Raster& to, float r) { Raster::boxBlurInto (from, to, r); };

    if (! (radius >= 3))
        return blurBetweenWholeRadii (source, dest, radius, boxBlur);

    Raster once (dest.width, dest.height);
    boxBlur (source, once, radius / 2);
    boxBlur (once, dest, radius / 2);
}
}

void SxImageRgbaBytes::alphaWeightedBoxBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius)
{
    if (! (radius >= 1))
        return dest.copyPixelsFrom (source);

    const Unchanged input (source, dest);
    const auto windows = windowsOf (source, dest, radius);

    const auto write = [&] (int y, const int64* sums, const double* inverseCounts)
    {
        for (int x = 0; x <= windows.area.right; ++x, sums += 4)
        {
            const double inverseWeight = 1.0 / (double) jmax<int64> (sums[0], 1);
            const auto colour = [&] (int channel) { return (uint8) wholeMean (sums[channel], inverseWeight); };
            pixelAt (dest, x, y) = { (uint8) wholeMean (sums[0], inverseCounts[4 * x]), colour (1), colour (2),
                                     colour (3) };
        }
    };

    windows.sum<int64, 4> ([&] (int y) { return WeightedRow { (const uint8*) input->getRowPointer (y) }; }, write);
}

void SxFloatPlane::boxBlurInto (const SxFloatPlane& source, SxFloatPlane& dest, float radius, const SxRect* rect)
{
    blurPlane<double> (source, dest, maxFloat (radius, 1), rect,
                       [] (double sum, double inverseCount) { return (float) (sum * inverseCount); });
}

void SxShortPlane::boxBlurInto (const SxShortPlane& source, SxShortPlane& dest, float radius, const SxRect* rect)
{
    if (radius >= 1)
        blurPlane<int64> (source, dest, radius, rect,
                          [] (int64 sum, double inverseCount) { return (uint16) wholeMean (sum, inverseCount); });
    else
        pixelsOf (dest, source).forEach ([] (uint16& out, uint16 in) { out = in; });
}

void SxImageRgbaBytes::fractionalBoxBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius)
{
    fractionalBlur (source, dest, radius);
}

void SxImageAlphaByte::fractionalBoxBlurInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float radius)
{
    fractionalBlur (source, dest, radius);
}

void SxImageRgbaBytes::smoothBoxBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius)
{
    blurBetweenWholeRadii (source, dest, radius, fractionalBoxBlurInto);
}

void SxImageAlphaByte::smoothBoxBlurInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float radius)
{
    blurBetweenWholeRadii (source, dest, radius, fractionalBoxBlurInto);
}
