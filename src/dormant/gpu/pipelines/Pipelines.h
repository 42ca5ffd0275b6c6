#pragma once

#include "dormant/effects/support/PixelLoops.h"
#include "dormant/gpu/tiles/SxGpuTileChain.h"

// What the rasters' ...OnGpu operations share. A tile's margin is always as wide as its filters reach.

constexpr int standardTileEdge = 2000;

/** Makes the context, so that the first pipeline need not. */
void warmUpGpuContext();

/** Does to a mask what the work does to its opaque greys. */
void filterAsGreys (SxImageAlphaByte& mask, const std::function<void (SxImageRgbaBytes&)>& work);
