#pragma once

#include "framework/core/SharedHelpers.h"
#include "framework/image/PixelArea.h"

/** The mean of whole numbers without its fraction, from their sum and 1 / their count; exact for sums below 2^50. */
template <class Sum>
int wholeMean (Sum sum, double inverseCount)
{
    return (int) (((double) sum + 0.5) * inverseCount);
}

/** The squares around the pixels of an area, cut off at the raster's edges: what every box blur sums. The sums of the
    columns go along with the rows, so that the radius costs no time. */
class SquareWindows
{
public:
    /** The radius is rounded; nothing lies further away than the raster is large. */
    SquareWindows (int rasterWidth, int rasterHeight, float radiusToUse, const PixelArea& areaToUse)
        : area (areaToUse)
        , width (rasterWidth)
        , height (rasterHeight)
        , radius ((int) minFloat (radiusToUse + 0.5f, (float) jmax (width, height)))
    {
    }

    int64 getLargestCount() const { return (int64) jmin (width, 2 * radius + 1) * jmin (height, 2 * radius + 1); }

    /** Sums on all cores.
        @param rowAt  (y) gives something whose [x * numChannels + channel] is a value
        @param write  (y, sums, inverseCounts) gets one of each for every value of the area's row */
    template <class Sum, int numChannels, class RowAt, class Write>
    void sum (RowAt&& rowAt, Write&& write) const
    {
        if (area.isEmpty())
            return;

        // Each band has to sum the rows above it first.
        const int rows = area.getHeight();
        const int bands = jlimit (1, getNumCpusCached(), rows / (2 * radius + 64));

        parallelFor (bands,
                     [&] (int band) {
                         sumRows<Sum, numChannels> (area.top + rows * band / bands,
                                                    area.top + rows * (band + 1) / bands, rowAt, write);
                     });
    }

    const PixelArea area;

private:
    int countInside (int middle, int size) const
    {
        return jmin (size - 1, middle + radius) - jmax (0, middle - radius) + 1;
    }

    template <class Sum, int numChannels, class RowAt, class Write>
    void sumRows (int first, int end, RowAt& rowAt, Write& write) const
    {
        // Columns outside the raster stay 0.
        const int margin = jmin (radius, width), numValues = area.getWidth() * numChannels;
        std::vector<Sum> padded ((size_t) (width + 2 * margin) * numChannels), sums ((size_t) numValues);
        std::vector<double> inverseCounts ((size_t) numValues);
        int rowsCounted = 0;

        const auto changeColumns = [&] (int y, auto change)
        {
            if (! isPositiveAndBelow (y, height))
                return;

            Sum* __restrict columns = padded.data() + margin * numChannels;
            const auto row = rowAt (y);

            for (int i = 0, count = width * numChannels; i < count; ++i)
                columns[i] = change (columns[i], (Sum) row[i]);
        };

        for (int y = first - radius; y < first + radius; ++y)
            changeColumns (y, std::plus<Sum>());

        for (int y = first; y < end; ++y)
        {
            if (const int rows = countInside (y, height); std::exchange (rowsCounted, rows) != rows)
                for (int x = 0; x < area.getWidth(); ++x)
                    std::fill_n (&inverseCounts[(size_t) x * numChannels], numChannels,
                                 1 / ((double) rows * countInside (area.left + x, width)));

            changeColumns (y + radius, std::plus<Sum>());
            sumAlongRow<Sum, numChannels> (padded.data() + area.left * numChannels, 2 * margin, area.getWidth(),
                                           sums.data());
            write (y, sums.data(), inverseCounts.data());
            changeColumns (y - radius, std::minus<Sum>());
        }
    }

    /** Sum x covers the columns x to x + span. */
    template <class Sum, int numChannels>
    static void sumAlongRow (const Sum* __restrict columns, int span, int count, Sum* __restrict sums)
    {
        Sum running[numChannels] = {};

        for (int x = 0; x < span; ++x)
            for (int i = 0; i < numChannels; ++i)
                running[i] += columns[x * numChannels + i];

        for (int x = 0; x < count; ++x)
        {
            for (int i = 0; i < numChannels; ++i)
            {
                running[i] += columns[(x + span) * numChannels + i];
                sums[x * numChannels + i] = running[i];
                running[i] -= columns[x * numChannels + i];
            }
        }
    }

    const int width, height, radius;
};
