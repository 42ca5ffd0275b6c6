#include "dormant/effects/quantiser/MedianCut.h"
#include "dormant/effects/quantiser/PlaneFilters.h"
#include "dormant/effects/quantiser/QuantColorHash.h"
#include "dormant/effects/quantiser/QuantKmeans.h"
#include "dormant/effects/quantiser/QuantNearestIndex.h"

#include <gtest/gtest.h>

#include <numeric>

namespace
{
constexpr double straightGamma = 0.5499;

QuantHistogram histogramOf (const std::vector<uint32>& pixels, uint32 droppedBits = 0,
                            const float* importance = nullptr)
{
    const auto hash = QuantColorHash::create (1000, (uint32) pixels.size(), droppedBits);
    const auto* row = pixels.data();
    EXPECT_TRUE (hash->addRows (&row, (int) pixels.size(), 1, importance));
    return hash->toHistogram (straightGamma);
}
}

TEST (Quantiser, CountsPosterisedColours)
{
    const float importance[] { 1, 0, 2, 0 };
    const auto histogram = histogramOf ({ 0x00123456, 0x00000001, 0xff0080ff, 0xfe0181fc }, 2, importance);
    ASSERT_EQ (histogram.items.size(), 2u);
    EXPECT_EQ (histogram.totalCountedWeight, 5);
    EXPECT_EQ (histogram.items[0].countedWeight, 2);
    EXPECT_EQ (histogram.items[1].colour.getChannels(), (std::array { 1.0f, 1.0f, (float) (0x82 / 255.0), 0.0f }));
    EXPECT_FLOAT_EQ (buildQuantGammaTable (straightGamma / 2).convert (0x33000033).r, 0.008f);

    // Two colours fit into each of the 6673 buckets before any has to grow.
    std::vector<uint32> many (20000);
    std::iota (many.begin(), many.end(), 0xff000000);
    const auto* row = many.data();
    const auto hash = QuantColorHash::create (100, 20000, 0);
    EXPECT_FALSE (hash->addRows (&row, 20000, 1, nullptr));
    EXPECT_EQ (hash->getNumColours(), 2 * 6673 + 1u);
}

TEST (Quantiser, CutsNoFurtherThanItHasTo)
{
    auto histogram = histogramOf ({ 0xff000000, 0xff000000, 0xff000000, 0xffffffff, 0xfffefefe });
    EXPECT_EQ (medianCutPalette (histogram, 1, 9, 0, 1).entries.size(), 3u);
    EXPECT_NEAR (medianCutPalette (histogram, 1, 1, 0, 1).entries.at (0).colour.r, 0.4f, 0.003f);

    histogram = histogramOf ({ 0xff000000, 0xffffffff });
    const auto two = medianCutPalette (histogram, 1, 2, 0, 1);
    EXPECT_EQ (std::pair (two.entries.at (0).colour.g, two.entries.at (1).colour.g), std::pair (1.0f, 0.0f));

    histogram = histogramOf ({ 0xff101010, 0xff111111, 0xff121212, 0xff131313 });
    EXPECT_EQ (medianCutPalette (histogram, 1, 9, 0.01, 1).entries.size(), 2u);

    histogram = {};
    EXPECT_EQ (medianCutPalette (histogram, 1, 9, 0, 0).entries.size(), 1u);
}

TEST (Quantiser, PrefersOpaqueEntriesAndLeavesUnusedOnes)
{
    auto palette = QuantPalette::create (3);
    palette.entries[0].colour = { 0.999f, 0.5f, 0.5f, 0.5f };
    palette.entries[1].colour = { 1, 0.51f, 0.5f, 0.5f };
    const auto index = QuantNearestIndex::create (palette);
    EXPECT_EQ (index.findNearest ({ 1, 0.5f, 0.5f, 0.5f }, 1), 0u);
    EXPECT_EQ (index.findNearest ({ 1, 0.5f, 0.5f, 0.5f }, 0.9f), 1u);

    QuantKmeans::Accumulators sums;
    QuantKmeans::clearAccumulators (palette, 2, sums);
    QuantKmeans::accumulate ({ 1, 1, 0, 0 }, 3, palette, 2, 0, sums);
    QuantKmeans::accumulate ({ 1, 0, 0, 0 }, 1, palette, 2, 1, sums);
    QuantKmeans::finish (palette, 2, sums);
    EXPECT_EQ ((std::array { palette.entries[2].colour.r, palette.entries[2].popularity, palette.entries[1].colour.r }),
               (std::array { 0.75f, 4.0f, 0.51f }));

    auto histogram = histogramOf ({ 0xff0000ff });
    QuantKmeans::iterate (histogram, palette, 1, [] (auto& item, float distance) { item.searchWeight = distance; });
    EXPECT_EQ (histogram.items[0].searchWeight, 0.125f);
}

TEST (Quantiser, PlaneFilters)
{
    using Values = std::array<float, 9>;
    const Values source { 0, 0, 0, 0, 8, 0, 0, 0, -4 };
    Values temporary, dest;

    maxFilterCross (source.data(), dest.data(), 3, 3);
    EXPECT_EQ (dest, (Values { 0, 8, 0, 8, 8, 8, 0, 8, 0 }));
    minFilterCross (source.data(), dest.data(), 3, 3);
    boxBlurFloatPlane (source.data(), temporary.data(), dest.data(), 3, 3, 2);
    EXPECT_EQ (dest, (Values { 0, 0, 0, 0, 0, -4, 0, -4, -4 }));
    boxBlurFloatPlane (source.data(), temporary.data(), dest.data(), 3, 3, 1);
    EXPECT_EQ (dest, (Values { 2, 2, 0, 2, 1, -2, 0, -2, -4 }));
}
