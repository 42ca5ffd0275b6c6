#pragma once

#include "dormant/effects/quantiser/QuantHistogram.h"
#include "dormant/effects/quantiser/QuantPalette.h"

/** The weighted sum of the colours that one thread has mapped to one palette entry. A pass of k-means clears such
    accumulators, fills them, and moves each entry to its colours' mean. */
struct QuantKmeans
{
    using Accumulators = std::vector<QuantKmeans>; // thread after thread

    /** Told each item's distance from its entry; it may change the search weight. */
    using Callback = std::function<void (QuantHistogramItem&, float distance)>;

    /** One whole pass; returns the mean difference to the palette as it was. */
    static double iterate (QuantHistogram& histogram, QuantPalette& palette, float opaqueLimit,
                           const Callback& callback = {});

    static void clearAccumulators (const QuantPalette& palette, size_t numThreads, Accumulators& sums);
    static void accumulate (const QuantColor& colour, float weight, const QuantPalette& palette, size_t entry,
                            size_t thread, Accumulators& sums);

    /** An entry without colours stays where it is, with popularity 0. */
    static void finish (QuantPalette& palette, size_t numThreads, const Accumulators& sums);

    double a = 0, r = 0, g = 0, b = 0, total = 0;
};
