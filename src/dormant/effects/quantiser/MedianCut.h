#pragma once

#include "dormant/effects/quantiser/QuantHistogram.h"
#include "dormant/effects/quantiser/QuantPalette.h"

/** Cuts the colours into 1 to maxColours boxes and returns their means. It reorders the items, and raises the search
    weights of those that lie far from their entry.
    @param opaqueLimit   a box that holds an opaque colour becomes opaque from this mean alpha on
    @param wantedError   it stops early at this mean colour difference
    @param largestError  boxes with a colour further from their mean are split sooner */
QuantPalette medianCutPalette (QuantHistogram& histogram, float opaqueLimit, uint32 maxColours, double wantedError,
                               double largestError);
