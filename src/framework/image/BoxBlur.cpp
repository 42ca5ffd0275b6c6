#include "framework/image/SquareWindows.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

namespace
{
template <class Sum, int numChannels, class Raster>
void writeMeans (const Raster& source, Raster& dest, const SquareWindows& windows)
{
    const auto write = [&] (int y, const Sum* sums, const double* inverseCounts)
    {
        auto* bytes = (uint8*) (dest.getRowPointer (y) + windows.area.left);

        for (int i = 0, count = windows.area.getWidth() * numChannels; i < count; ++i)
            bytes[i] = (uint8) wholeMean (sums[i], inverseCounts[i]);
    };

    windows.sum<Sum, numChannels> ([&] (int y) { return (const uint8*) source.getRowPointer (y); }, write);
}

template <int numChannels, class Raster>
void blurInto (const Raster& source, Raster& dest, float radius, const SxRect* rect = nullptr)
{
    const int width = jmin (source.width, dest.width), height = jmin (source.height, dest.height);
    const auto area = PixelArea::ofSet (rect, width, height);

    if (area.isEmpty())
        return;

    const auto copy = &source == &dest ? Raster::createCopy (&source) : SxRef<Raster>();
    const Raster& input = copy != nullptr ? *copy : source;

    const SquareWindows windows (width, height, radius, area);

    if (windows.getLargestCount() <= std::numeric_limits<int32>::max() / 255)
        writeMeans<int32, numChannels> (input, dest, windows);
    else
        writeMeans<int64, numChannels> (input, dest, windows);
}

/** Moves each byte of the source away from its blurred value. */
template <class Raster>
void unsharpMaskInto (const Raster& source, Raster& dest, double radius, double amount)
{
    if (source.width != dest.width || source.height != dest.height)
        return;

    const auto copy = &source == &dest ? Raster::createCopy (&source) : SxRef<Raster>();
    const Raster& input = copy != nullptr ? *copy : source;
    Raster::boxBlurInto (input, dest, (float) (radius * 1.75));

    const auto* original = (const uint8*) input.pixels;
    auto* bytes = (uint8*) dest.pixels;

    for (size_t i = 0; i < input.getNumPixels() * sizeof (*input.pixels); ++i)
        bytes[i] = toByte ((original[i] - bytes[i]) * amount + original[i]);
}
}

void SxImageRgbaBytes::boxBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius)
{
    if (radius >= 1.0f)
        blurInto<4> (source, dest, radius);
    else if (&source != &dest)
        dest.copyPixelsFrom (source);
}

void SxImageAlphaByte::boxBlurInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float radius,
                                    const SxRect* rect)
{
    if (radius >= 1.0f)
        blurInto<1> (source, dest, radius, rect);
    else if (&source != &dest)
        dest.copyFrom (source);
}

void SxImageRgbaBytes::unsharpMaskFast (const SxImageRgbaBytes& source, double radius, double amount)
{
    unsharpMaskInto (source, *this, radius, amount);
}

void SxImageAlphaByte::unsharpMask (const SxImageAlphaByte& source, SxImageAlphaByte& dest, double radius,
                                    double amount)
{
    unsharpMaskInto (source, dest, radius, amount);
}
