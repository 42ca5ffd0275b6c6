#pragma once

#include "dormant/effects/quantiser/QuantHistogram.h"
#include "dormant/effects/quantiser/QuantPalette.h"
#include "dormant/shading/colours/QuantRecords.h"

#include <optional>

/** Gives the picture its planes of importance and of edges. */
void buildDetailPlanes (QuantImage&);

/** The sorted palette with its error; none when that is above the largest one allowed. */
std::optional<QuantPalette> quantiseHistogram (QuantHistogram&, const QuantOptions&);

/** The best of several median cuts, each weighting more what the last one served badly. Without trials it is the first
    cut, and the error stays as it is. */
QuantPalette findBestPalette (QuantHistogram&, int maxColours, int trials, const QuantOptions&, double& error);

void adjustHistogramWeight (QuantHistogramItem&, float difference);

/** Translucent entries first, or a clear one last when the options say so; otherwise by rising popularity. */
void sortPalette (QuantPalette&, const QuantOptions&);

/** Whether the first is the less popular. */
bool compareQuantPopularity (const QuantPaletteEntry&, const QuantPaletteEntry&);
