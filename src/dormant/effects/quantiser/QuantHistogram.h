#pragma once

#include "dormant/effects/quantiser/QuantColor.h"

struct QuantHistogramItem
{
    QuantColor colour;
    float searchWeight = 0; // starts as the counted one; raised where the palette serves the colour badly
    float countedWeight = 0;

    // The median cut's own
    float splitWeight = 0;
    uint32 rankValue = 0;
};

/** A picture's colours with their weights. */
struct QuantHistogram
{
    std::vector<QuantHistogramItem> items;
    double totalCountedWeight = 0;
};
