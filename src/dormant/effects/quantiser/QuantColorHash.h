#pragma once

#include "dormant/effects/quantiser/QuantHistogram.h"

#include <memory_resource>

/** Hands out memory from large blocks and frees it all at once. */
using QuantMemoryPool = std::pmr::monotonic_buffer_resource;

/** Counts the colours of pictures. */
class QuantColorHash
{
public:
    /** The pixel count only sizes the table; the dropped bits are the low ones of each channel. */
    static std::unique_ptr<QuantColorHash> create (uint32 maxColours, uint32 pixelCount, uint32 droppedBits);

    QuantColorHash (uint32 maxColours, uint32 pixelCount, uint32 droppedBits);

    /** Counts pixels laid out as QuantGammaTable says. False when there are too many colours, which it notices whenever
        it has to grow: start again with one more bit dropped.
        @param importance  null, or for each pixel its weight less 0.5 */
    bool addRows (const uint32* const* rows, int columns, int rowCount, const float* importance);

    QuantHistogram toHistogram (double gamma) const;

    uint32 getNumColours() const { return colours; }

private:
    struct Count
    {
        uint32 colour;
        float weight;
    };

    uint32 posterised (uint32 pixel) const;
    bool add (uint32 colour, float weight);

    const uint32 maxColours, droppedBits;
    uint32 colours = 0;
    QuantMemoryPool pool;
    std::pmr::vector<std::pmr::vector<Count>> buckets { &pool };
};
