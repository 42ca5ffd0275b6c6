#pragma once

#include "dormant/gpu/tiles/SxGpuTileChain.h"
#include "dormant/shading/relief/HeightPlanes.h"

// What the rasters' ...OnGpu operations share. A tile's margin is always as wide as its filters reach.

constexpr int standardTileEdge = 2000;

/** Makes the context, so that the first pipeline need not. */
void warmUpGpuContext();

template <class Raster>
float pixelScaleOf (const Raster& raster)
{
    return pixelScaleOf (raster.width, raster.height);
}

/** Does to a mask what the work does to its opaque greys. */
void filterAsGreys (SxImageAlphaByte& mask, const std::function<void (SxImageRgbaBytes&)>& work);
