#include "framework/image/PixelArea.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

namespace
{
/** Writes the mean of the square around each pixel of the area. Squares end at the picture's edges. The sums of the
    columns go along with the rows, so that the radius costs no time. */
template <int numChannels>
class SquareMeans
{
public:
    /** Both rasters are at least that large and not one and the same. */
    SquareMeans (const uint8* pixels, int pixelsInRow, int widthToUse, int heightToUse, int radiusToUse)
        : source (pixels)
        , rowBytes ((size_t) pixelsInRow * numChannels)
        , width (widthToUse)
        , height (heightToUse)
        , radius (radiusToUse)
        , columns ((size_t) width * numChannels)
    {
    }

    void write (uint8* dest, int destPixelsInRow, const PixelArea& area)
    {
        for (int y = area.top - radius; y < area.top + radius; ++y)
            changeColumns (y, 1);

        for (int y = area.top; y <= area.bottom; ++y)
        {
            changeColumns (y + radius, 1);
            writeRow (dest + (size_t) y * (size_t) destPixelsInRow * numChannels, area, countInside (y, height));
            changeColumns (y - radius, -1);
        }
    }

private:
    using Sums = std::array<int64, numChannels>;

    int countInside (int middle, int size) const
    {
        return jmin (size - 1, middle + radius) - jmax (0, middle - radius) + 1;
    }

    void changeColumns (int y, int sign)
    {
        if (! isPositiveAndBelow (y, height))
            return;

        const uint8* row = source + (size_t) y * rowBytes;

        for (size_t i = 0; i < columns.size(); ++i)
            columns[i] += sign * row[i];
    }

    void changeSums (Sums& sums, int x, int sign) const
    {
        if (isPositiveAndBelow (x, width))
            for (size_t i = 0; i < numChannels; ++i)
                sums[i] += sign * columns[(size_t) x * numChannels + i];
    }

    void writeRow (uint8* row, const PixelArea& area, int numRows) const
    {
        Sums sums {};

        for (int x = area.left - radius; x < area.left + radius; ++x)
            changeSums (sums, x, 1);

        for (int x = area.left; x <= area.right; ++x)
        {
            changeSums (sums, x + radius, 1);
            const double numPixels = (double) numRows * countInside (x, width);

            for (size_t i = 0; i < numChannels; ++i)
                row[(size_t) x * numChannels + i] = (uint8) ((double) sums[i] / numPixels);

            changeSums (sums, x - radius, -1);
        }
    }

    const uint8* const source;
    const size_t rowBytes;
    const int width, height, radius;
    std::vector<int64> columns;
};

template <int numChannels, class Raster>
void blurInto (const Raster& source, Raster& dest, float radius, const SxRect* rect = nullptr)
{
    const int width = jmin (source.width, dest.width), height = jmin (source.height, dest.height);
    const auto area = PixelArea::of (rect == nullptr || rect->isUnset() ? nullptr : rect, width, height);

    if (area.isEmpty())
        return;

    const auto copy = &source == &dest ? Raster::createCopy (&source) : SxRef<Raster>();
    const Raster& input = copy != nullptr ? *copy : source;

    // Nothing lies further away than the picture is large.
    const int wholeRadius = (int) jmin (radius + 0.5f, (float) jmax (width, height));
    SquareMeans<numChannels> ((const uint8*) input.pixels, input.width, width, height, wholeRadius)
        .write ((uint8*) dest.pixels, dest.width, area);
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
        bytes[i] = (uint8) jlimit (0.0, 255.0, (original[i] - bytes[i]) * amount + original[i]);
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
