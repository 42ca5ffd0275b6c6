#include "dormant/effects/quantiser/QuantColorHash.h"

std::unique_ptr<QuantColorHash> QuantColorHash::create (uint32 maxColours, uint32 pixelCount, uint32 droppedBits)
{
    return std::make_unique<QuantColorHash> (maxColours, pixelCount, droppedBits);
}

QuantColorHash::QuantColorHash (uint32 mostColours, uint32 pixelCount, uint32 bitsToDrop)
    : maxColours (mostColours)
    , droppedBits (jmin (bitsToDrop, 7u))
{
    const auto estimate = jmin (maxColours, pixelCount / (droppedBits + 4));
    buckets.resize (estimate < 66000 ? 6673 : (estimate < 200000 ? 12011 : 24019));
}

uint32 QuantColorHash::posterised (uint32 pixel) const
{
    // The top bits are repeated in place of the dropped ones, so that 255 stays 255.
    constexpr uint32 eachByte = 0x01010101;
    const uint32 kept = (255u >> droppedBits << droppedBits) * eachByte, top = ((255u >> droppedBits) ^ 255) * eachByte;
    return pixel >> 24 == 0 ? 0 : (pixel & kept) | (pixel & top) >> (8 - droppedBits);
}

bool QuantColorHash::add (uint32 colour, float weight)
{
    auto& bucket = buckets[colour % buckets.size()];

    for (auto& count : bucket)
    {
        if (count.colour == colour)
        {
            count.weight += weight;
            return true;
        }
    }

    ++colours;

    if (const auto size = bucket.size(); size == bucket.capacity())
    {
        // Room for two colours, then for 8, 32, 80 ... besides.
        constexpr size_t first = 2;

        if (size >= first && colours > maxColours)
            return false;

        bucket.reserve (first + (size < first ? 0 : (size == first ? 8 : 2 * (size - first) + 16)));
    }

    bucket.push_back ({ colour, weight });
    return true;
}

bool QuantColorHash::addRows (const uint32* const* rows, int columns, int rowCount, const float* importance)
{
    for (int y = 0; y < rowCount; ++y)
        for (int x = 0; x < columns; ++x)
            if (! add (posterised (rows[y][x]), importance != nullptr ? *importance++ + 0.5f : 1))
                return false;

    return true;
}

QuantHistogram QuantColorHash::toHistogram (double gamma) const
{
    const auto table = buildQuantGammaTable (gamma);
    QuantHistogram histogram;
    histogram.items.reserve (colours);

    for (auto& bucket : buckets)
    {
        for (auto& count : bucket)
        {
            histogram.items.push_back ({ table.convert (count.colour), count.weight, count.weight });
            histogram.totalCountedWeight += count.weight;
        }
    }

    return histogram;
}
