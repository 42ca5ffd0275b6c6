#pragma once

#include "dormant/effects/support/PixelLoops.h"

// The two passes of a separable filter, in place and on all cores. The function gets (in, out, length): a copy of one
// line and the place for its result.

template <class Raster, class Filter>
void filterRows (Raster& raster, Filter&& filter)
{
    if (raster.width == 0)
        return;

    forEachRow (0, raster.height - 1, (int64) raster.width * 8,
                [&] (int y)
                {
                    auto* row = raster.getRowPointer (y);
                    const std::vector in (row, row + raster.width);
                    filter (in.data(), row, raster.width);
                });
}

template <class Raster, class Filter>
void filterColumns (Raster& raster, Filter&& filter)
{
    // Neighbouring columns are fetched together: they lie in the same cache lines.
    constexpr int blockWidth = 16;
    const auto height = (size_t) raster.height;

    if (raster.getNumPixels() == 0)
        return;

    forEachRow (0, (raster.width - 1) / blockWidth, (int64) height * blockWidth * 8,
                [&] (int block)
                {
                    const int left = block * blockWidth;
                    const PixelArea area { left, 0, jmin (left + blockWidth, raster.width) - 1, raster.height - 1 };
                    std::vector<std::decay_t<decltype (*raster.pixels)>> in (height * blockWidth), out (in.size());
                    const auto indexOf = [=] (int x, int y) { return (size_t) (x - left) * height + (size_t) y; };

                    forEachPositionInOrder (area, [&] (int x, int y) { in[indexOf (x, y)] = pixelAt (raster, x, y); });

                    for (int x = left; x <= area.right; ++x)
                        filter (&in[indexOf (x, 0)], &out[indexOf (x, 0)], (int) height);

                    forEachPositionInOrder (area, [&] (int x, int y) { pixelAt (raster, x, y) = out[indexOf (x, y)]; });
                });
}
