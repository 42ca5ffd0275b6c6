#include "dormant/effects/neighbourhood/OilPaint.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
constexpr float oilExponent = 8;
constexpr int largestSize = 2048; // the sums of a window fit 32 bits

float wholePower (float base, int exponent)
{
    float result = 1;

    for (; exponent > 0; exponent >>= 1, base *= base)
        if ((exponent & 1) != 0)
            result *= base;

    return result;
}

/** @param takesPart  (window, x, y, column, row): whether that pixel of the window around (x, y) counts */
template <class TakesPart>
void paintInOil (SxImageRgbaBytes& image, int radius, TakesPart&& takesPart)
{
    const SxImageRgbaBytes source (image);
    SxImageAlphaByte intensities (image.width, image.height);
    pixelsOf (intensities, source)
        .forEach ([] (uint8& out, SxRgbaPixel p)
                  { out = toByte (0.2126 * p.red + 0.7152 * p.green + 0.0722 * p.blue); });

    const auto paintPixel = [&] (int x, int y)
    {
        const auto window =
            PixelArea { x - radius, y - radius, x + radius, y + radius }.within (image.width, image.height);
        IntensityBins bins;

        forEachPositionInOrder (window,
                                [&] (int column, int row)
                                {
                                    if (! takesPart (window, x, y, column, row))
                                        return;

                                    const auto p = pixelAt (source, column, row);
                                    const auto bin = pixelAt (intensities, column, row);
                                    ++bins.counts[bin];
                                    bins.sums[bin][0] += p.red;
                                    bins.sums[bin][1] += p.green;
                                    bins.sums[bin][2] += p.blue;
                                });

        pickWeightedIntensityColour (bins, oilExponent, pixelAt (image, x, y));
    };

    forEachPosition (areaOf (nullptr, image), paintPixel, 256 + squared (2 * radius + 1));
}
}

void pickWeightedIntensityColour (const IntensityBins& bins, float exponent, SxRgbaPixel& pixel)
{
    int largest = 1;

    for (int count : bins.counts)
        largest = jmax (largest, count);

    const bool isWhole = exponent >= 0 && exponent <= 255 && exponent - std::trunc (exponent) < 0.001f;
    float total = 0.000001f, colour[3] = {};

    for (size_t bin = 0; bin < bins.counts.size(); ++bin)
    {
        if (const auto count = (float) bins.counts[bin]; count > 0)
        {
            const float share = count / (float) largest;
            const float weight = isWhole ? wholePower (share, (int) exponent) : std::pow (share, exponent);
            total += weight;

            for (size_t c = 0; c < 3; ++c)
                colour[c] += (float) bins.sums[bin][c] * weight / count;
        }
    }

    pixel = { pixel.alpha, toByte (colour[0] / total), toByte (colour[1] / total), toByte (colour[2] / total) };
}

void SxImageRgbaBytes::oilPaint (float size)
{
    const int radius = jlimit (0, largestSize, toInt (size)) / 2;

    paintInOil (*this, radius,
                [radius] (const PixelArea&, int x, int y, int column, int row)
                { return squared (x - column) + squared (y - row) <= squared (radius); });
}

void weightedMaskFilter (SxImageRgbaBytes& image, const SxImageAlphaByte& brushMask, float size)
{
    const int side = jlimit (0, largestSize, toInt (size)) + 1;
    SxImageAlphaByte kernel (side, side);
    kernel.drawFrom (brushMask, wholeRect (brushMask.width, brushMask.height), wholeRect (side, side), 1);

    // The kernel starts at the window's corner also where the picture's edge has cut that off.
    paintInOil (image, (side - 1) / 2,
                [&kernel] (const PixelArea& window, int, int, int column, int row)
                { return pixelAt (kernel, column - window.left, row - window.top) >= 128; });
}

void SxImageRgbaBytes::applyWeightedMask (const SxImageAlphaByte& brushMask, float size)
{
    weightedMaskFilter (*this, brushMask, size);
}
