#pragma once

#include "dormant/effects/support/Bytes.h"

/** The index of the first of the nearest entries, of which there is at least one. */
template <class Number>
size_t findNearestColour (const std::vector<SxRgbaPixel>& palette, Number red, Number green, Number blue)
{
    auto least = std::numeric_limits<Number>::max();
    size_t nearest = 0;

    for (size_t i = 0; i < palette.size(); ++i)
    {
        const auto entry = palette[i];

        if (const auto gap = squared (red - entry.red) + squared (green - entry.green) + squared (blue - entry.blue);
            gap < least)
        {
            least = gap;
            nearest = i;
        }
    }

    return nearest;
}
