#include "framework/image/MedianFilter.h"

#include "framework/core/Parallel.h"
#include "framework/image/RasterTools.h"

namespace
{
/** Sixteen counters: one for each run of sixteen values, or one for each value of a run. */
template <class Counter>
struct Histogram
{
    // The copies tell the compiler that the two are not the same, which lets it use vector registers.
    void add (Histogram other)
    {
        for (int i = 0; i < 16; ++i)
            counts[i] += other.counts[i];
    }

    void subtract (Histogram other)
    {
        for (int i = 0; i < 16; ++i)
            counts[i] -= other.counts[i];
    }

    /** The bin that holds the sample of that rank, which becomes its rank within the bin. */
    int find (uint32& rank) const
    {
        int bin = 0;

        while (bin < 15 && rank >= counts[bin])
            rank -= counts[bin++];

        return bin;
    }

    Counter counts[16] = {};
};

/** For each column of a band, the histograms of one channel over the window's rows. */
template <class Counter>
class ColumnHistograms
{
public:
    ColumnHistograms (int numColumns, int bytesPerSample, int radiusToUse)
        : width (numColumns)
        , stride (bytesPerSample)
        , radius (radiusToUse)
        , coarse ((size_t) width)
        , fine ((size_t) width * 16)
    {
    }

    void countRow (const uint8* row, int change)
    {
        for (int x = 0; x < width; ++x)
        {
            const int value = row[x * stride];
            coarse[(size_t) x].counts[value >> 4] += (Counter) change;
            fine[(size_t) ((value >> 4) * width + x)].counts[value & 15] += (Counter) change;
        }
    }

    void writeMedians (uint8* row, int first, int end) const
    {
        Window runs, values[16];

        for (int x = first; x < end; ++x)
        {
            auto rank = 2 * (uint32) radius * (uint32) (radius + 1);
            const int run = moveTo (runs, coarse.data(), x).find (rank);
            row[x * stride] = (uint8) (16 * run + moveTo (values[run], &fine[(size_t) (run * width)], x).find (rank));
        }
    }

private:
    /** The sum over the columns around one; the fine ones move only when a median lies in their run. */
    struct Window
    {
        Histogram<Counter> sum;
        int column = std::numeric_limits<int>::min() / 2;
    };

    const Histogram<Counter>& moveTo (Window& window, const Histogram<Counter>* columns, int x) const
    {
        auto sum = window.sum;

        if (x - window.column > radius)
        {
            sum = {};

            for (int i = x - radius; i <= x + radius; ++i)
                sum.add (columns[jlimit (0, width - 1, i)]);
        }
        else
        {
            for (int i = window.column + 1; i <= x; ++i)
            {
                sum.add (columns[jmin (i + radius, width - 1)]);
                sum.subtract (columns[jmax (i - radius - 1, 0)]);
            }
        }

        window = { sum, x };
        return window.sum;
    }

    const int width, stride, radius;
    std::vector<Histogram<Counter>> coarse, fine;
};

constexpr int largestRadius = 32767, largestRadiusFor16Bits = 127; // the window's samples have to fit a counter

template <class Raster>
void medianInto (const Raster& source, Raster& dest, int radius)
{
    if (radius <= 0 && source.pixels == dest.pixels)
        return;

    constexpr int channels = sizeof (*source.pixels);
    const auto copy = source.pixels == dest.pixels ? Raster::createCopy (&source) : SxRef<Raster>();
    medianFilterInBands ((const uint8*) (copy != nullptr ? copy->pixels : source.pixels), (uint8*) dest.pixels,
                         jmin (source.width, dest.width), jmin (source.height, dest.height), source.width * channels,
                         dest.width * channels, radius, channels);
}
}

void medianFilterStripe (const uint8* source, uint8* dest, int width, int height, int sourceStep, int destStep,
                         int radius, int numChannels, bool padLeft, bool padRight)
{
    radius = jlimit (0, largestRadius, radius);

    const auto filterChannel = [&] (auto columns, int channel)
    {
        const auto rowAt = [&] (int y)
        { return source + (ptrdiff_t) jlimit (0, height - 1, y) * sourceStep + channel; };

        for (int y = -radius; y < radius; ++y)
            columns.countRow (rowAt (y), 1);

        for (int y = 0; y < height; ++y)
        {
            columns.countRow (rowAt (y + radius), 1);
            columns.writeMedians (dest + (ptrdiff_t) y * destStep + channel, padLeft ? 0 : radius,
                                  padRight ? width : width - radius);
            columns.countRow (rowAt (y - radius), -1);
        }
    };

    for (int channel = 0; channel < numChannels && width > 0 && height > 0; ++channel)
    {
        if (radius <= largestRadiusFor16Bits)
            filterChannel (ColumnHistograms<uint16> (width, numChannels, radius), channel);
        else
            filterChannel (ColumnHistograms<uint32> (width, numChannels, radius), channel);
    }
}

void medianFilterInBands (const uint8* source, uint8* dest, int width, int height, int sourceStep, int destStep,
                          int radius, int numChannels, uint32 memoryBudget)
{
    constexpr uint32 bytesPerColumn = 1088;
    radius = jlimit (0, largestRadius, radius);

    // No band is narrower than a window.
    const int written = (int) (memoryBudget / bytesPerColumn) - 2 * radius;
    const int bands = written <= 0 ? 1 : jmax (1, jmin ((width + written - 1) / written, width / (2 * radius + 1)));

    parallelFor (bands,
                 [&] (int band)
                 {
                     const bool isFirst = band == 0, isLast = band == bands - 1;
                     const int left = isFirst ? 0 : (int) ((int64) width * band / bands) - radius;
                     const int end = isLast ? width : (int) ((int64) width * (band + 1) / bands) + radius;
                     medianFilterStripe (source + left * numChannels, dest + left * numChannels, end - left, height,
                                         sourceStep, destStep, radius, numChannels, isFirst, isLast);
                 });
}

void medianFilterAlpha (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius)
{
    medianInto (source, dest, radius);
}

void medianFilterRgba (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int radius)
{
    medianInto (source, dest, radius);
}
