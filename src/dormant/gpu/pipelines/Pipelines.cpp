#include "dormant/gpu/pipelines/Pipelines.h"

#include "dormant/gpu/filters/ToneFilters.h"

void warmUpGpuContext() { const ScopedGLContext context; }

void filterAsGreys (SxImageAlphaByte& mask, const std::function<void (SxImageRgbaBytes&)>& work)
{
    const auto greys = greysOf (mask);
    work (*greys);
    mask.assignGreyFromRgba (*greys);
}

void SxImageRgbaBytes::passThroughOnGpu()
{
    const MessageManagerLock lock;
    filterInTiles (*this, getMaxTextureSize(), 0,
                   [] (SxGpuTileChain& chain) { chain.add<SxGpuColorConversion>().init(); });
}

void SxImageRgbaBytes::copyRowRangeFromBuffer (const uint8* bytes, int rowBytes, int firstRow, int lastRow)
{
    for (int y = firstRow; y <= lastRow; ++y)
        setRow (bytes + (size_t) y * (size_t) rowBytes, y);
}
