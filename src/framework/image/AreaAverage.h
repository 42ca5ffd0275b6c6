#pragma once

#include "framework/image/PixelArea.h"

/** Which source pixels go into one destination pixel: first to end - 1. Those below 0 count as transparent. */
struct SourceRange
{
    int first, end;

    SourceRange (float from, float to, int sourceSize)
        : first ((int) from)
        , end ((int) std::ceil (jmin ((float) sourceSize, from >= to ? from + 1 : to)))
    {
    }

    int count() const { return jmax (0, end - first); }
};

/** Fills destination rows with the mean of the source pixels that belong to each pixel, for interleaved bytes.
    @param columns  the source columns of each destination pixel in a row
    @param rowsOf   gives the SourceRange of a destination row
    @param destRow  gives the first byte to write in a destination row */
template <size_t numChannels, class RowsOf, class DestRow>
void averageAreas (const uint8* source, int sourceWidth, const std::vector<SourceRange>& columns, int top, int bottom,
                   RowsOf&& rowsOf, DestRow&& destRow)
{
    int left = sourceWidth, right = 0;

    for (auto& range : columns)
    {
        left = jlimit (0, left, range.first);
        right = jmax (left, right, range.end);
    }

    const auto rowWork = (int64) (right - left) * jmax (1, rowsOf (top).count());

    forEachRow (top, bottom, rowWork,
                [&] (int y)
                {
                    const SourceRange rows = rowsOf (y);
                    std::vector<uint32> sums ((size_t) (right - left) * numChannels);

                    for (int row = jmax (0, rows.first); row < rows.end; ++row)
                    {
                        auto* bytes = source + ((size_t) row * (size_t) sourceWidth + (size_t) left) * numChannels;

                        for (size_t i = 0; i < sums.size(); ++i)
                            sums[i] += bytes[i];
                    }

                    auto* out = destRow (y);

                    for (auto& range : columns)
                    {
                        std::array<uint64, numChannels> total {};

                        for (int x = jmax (left, range.first); x < range.end; ++x)
                            for (size_t c = 0; c < numChannels; ++c)
                                total[c] += sums[(size_t) (x - left) * numChannels + c];

                        const auto count = (float) rows.count() * (float) range.count();
                        const float share = count > 0 ? 1.0f / count : 0.0f;

                        for (auto sum : total)
                            *out++ = (uint8) ((float) sum * share);
                    }
                });
}
