#include "dormant/effects/quantiser/QuantKmeans.h"

#include "dormant/effects/quantiser/QuantNearestIndex.h"

namespace
{
void add (QuantKmeans& sum, const QuantKmeans& more)
{
    sum = { sum.a + more.a, sum.r + more.r, sum.g + more.g, sum.b + more.b, sum.total + more.total };
}
}

double QuantKmeans::iterate (QuantHistogram& histogram, QuantPalette& palette, float opaqueLimit,
                             const Callback& callback)
{
    if (palette.entries.empty())
        return 0;

    Accumulators sums;
    clearAccumulators (palette, 1, sums);
    const auto index = QuantNearestIndex::create (palette);
    double error = 0;

    for (auto& item : histogram.items)
    {
        float distance;
        accumulate (item.colour, item.countedWeight, palette, index.findNearest (item.colour, opaqueLimit, &distance),
                    0, sums);
        error += item.countedWeight * distance;

        if (callback)
            callback (item, distance);
    }

    finish (palette, 1, sums);
    return histogram.totalCountedWeight > 0 ? error / histogram.totalCountedWeight : 0;
}

void QuantKmeans::clearAccumulators (const QuantPalette& palette, size_t numThreads, Accumulators& sums)
{
    sums.assign (palette.entries.size() * numThreads, {});
}

void QuantKmeans::accumulate (const QuantColor& colour, float weight, const QuantPalette& palette, size_t entry,
                              size_t thread, Accumulators& sums)
{
    add (sums[entry + thread * palette.entries.size()],
         { colour.a * weight, colour.r * weight, colour.g * weight, colour.b * weight, weight });
}

void QuantKmeans::finish (QuantPalette& palette, size_t numThreads, const Accumulators& sums)
{
    for (size_t i = 0; i < palette.entries.size(); ++i)
    {
        QuantKmeans sum;

        for (size_t thread = 0; thread < numThreads; ++thread)
            add (sum, sums[i + thread * palette.entries.size()]);

        const auto mean = [&] (double channel) { return (float) (channel / sum.total); };
        palette.entries[i].popularity = (float) sum.total;

        if (sum.total != 0)
            palette.entries[i].colour = { mean (sum.a), mean (sum.r), mean (sum.g), mean (sum.b) };
    }
}
