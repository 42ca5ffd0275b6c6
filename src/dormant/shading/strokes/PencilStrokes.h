#pragma once

#include "dormant/effects/records/SxStroke.h"
#include "framework/core/SxSegment.h"

/** Joins segments that continue one another and appends them as shaky strokes in the picture's colours, five for each
    chain. At a density of 100 every sixth segment starts a chain; at 0 none does. */
void appendChainedStrokes (std::vector<SxStroke>& strokes, const std::vector<SxSegment>& segments,
                           const SxImageRgbaBytes& colours, int density, int seed, float diameter);
