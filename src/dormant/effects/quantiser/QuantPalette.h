#pragma once

#include "dormant/effects/quantiser/QuantColor.h"

struct QuantPaletteEntry
{
    QuantColor colour;
    float popularity = 0;
};

struct QuantPalette
{
    static QuantPalette create (size_t count) { return { std::vector<QuantPaletteEntry> (count) }; }

    /** As a colour difference; 1e20 for a single entry. Its body lies in dormant/shading. */
    float distanceToClosestOther (size_t index) const;

    std::vector<QuantPaletteEntry> entries;
    std::vector<QuantPaletteEntry> early; // a few well-spread colours from early in the cut, or none
    double error = -1;                    // -1 until somebody has measured it
};
