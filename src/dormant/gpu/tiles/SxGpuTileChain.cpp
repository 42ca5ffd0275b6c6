#include "dormant/gpu/tiles/SxGpuTileChain.h"

#include "dormant/gpu/chain/SxGpuPixelSource.h"
#include "framework/image/ResampleMode.h"

namespace
{
bool pushTile (SxGpuPixelSource& input, const SxImageRgbaBytes& pixels, const SxGpuTile& tile,
               SxGpuTextureSource& lastStage, SxImageRgbaBytes& destination)
{
    input.uploadBytes (pixels.pixels, gpuSize (pixels.width, pixels.height));
    input.setTilePlace (tile.place);
    input.pushFrame();

    if (tile.isWholePicture() && tile.margins == SxRect())
        return lastStage.readBackInto (&destination);

    int rowBytes = 0;
    auto* bytes = lastStage.readBackPixels (&rowBytes);

    if (bytes == nullptr)
        return false;

    pasteTileInner (&destination, bytes, rowBytes, tile.outer, tile.margins);
    lastStage.releaseReadBackPixels();
    return true;
}

/** Calls filterTile (tile, unfiltered) until it fails. */
template <class FilterTile>
bool forEachTile (const SxImageRgbaBytes& source, SxImageRgbaBytes& destination, int edge, int margin,
                  FilterTile filterTile)
{
    const ScopedGLContext context;

    if (! context.isCurrent())
        return false;

    // A margin must not see what the tiles before it have written.
    const auto tiles = tilesOf (destination.width, destination.height, edge, margin);
    const bool needsSnapshot = &source == &destination && tiles.size() > 1 && margin > 0;
    const auto snapshot = needsSnapshot ? SxImageRgbaBytes::createCopy (&source) : nullptr;

    return std::all_of (tiles.begin(), tiles.end(),
                        [&] (const SxGpuTile& tile) { return filterTile (tile, snapshot ? *snapshot : source); });
}
}

const SxImageRgbaBytes& SxGpuTileChain::cutAsGreys (const SxImageAlphaByte& mask)
{
    return keep (greysOf (*tile.cut (mask)));
}

const SxImageRgbaBytes& SxGpuTileChain::cutGuide (SxGpuStage& filter, const SxImageRgbaBytes& guide)
{
    const auto guideTile = tile.inGuide (guide.width, guide.height);
    filter.setGuidePlace (guideTile.place);
    return keep (guideTile.cut (guide));
}

bool SxGpuTileChain::run (const SxImageRgbaBytes& source, SxImageRgbaBytes& destination)
{
    SxGpuPixelSource head;
    head.init();
    SxGpuTextureSource* last = &head;

    for (auto& stage : stages)
        std::exchange (last, stage.get())->addTarget (stage.get());

    return pushTile (head, *(input ? input : tile.cut (source)), tile, *last, destination);
}

bool filterInTiles (SxImageRgbaBytes& image, int edge, int margin, const BuildTileChain& build)
{
    return filterInTiles (image, image, edge, margin, build);
}

bool filterInTiles (const SxImageRgbaBytes& source, SxImageRgbaBytes& destination, int edge, int margin,
                    const BuildTileChain& build)
{
    return forEachTile (source, destination, edge, margin,
                        [&] (const SxGpuTile& tile, const SxImageRgbaBytes& unfiltered)
                        {
                            SxGpuTileChain chain (tile);
                            build (chain);
                            return chain.run (unfiltered, destination);
                        });
}

bool runGpuFilterTiled (SxImageRgbaBytes* image, SxGpuTextureSink* firstStage, SxGpuTextureSource* lastStage,
                        float margin, int tileLimit)
{
    const ScopedGLContext context;
    SxGpuPixelSource head;
    head.init();
    head.addTarget (firstStage);

    return forEachTile (*image, *image, jmin (tileLimit, usualTileEdge()),
                        margin > 0 ? reachInPixels (std::trunc (margin)) : 0,
                        [&] (const SxGpuTile& tile, const SxImageRgbaBytes& unfiltered)
                        { return pushTile (head, *tile.cut (unfiltered), tile, *lastStage, *image); });
}

SxRef<SxImageRgbaBytes> greysOf (const SxImageAlphaByte& mask)
{
    auto greys = makeRef<SxImageRgbaBytes> (mask.width, mask.height);
    greys->copyFromAlpha (mask);
    return greys;
}

SxRef<SxImageRgbaBytes> greysUnderTile (const SxImageAlphaByte& mask, const SxGpuPlace& place,
                                        const SxGpuSize& tileSize)
{
    if (place.wholeSize.x <= tileSize.x && place.wholeSize.y <= tileSize.y)
        return greysOf (mask); // which the texture filter stretches over the picture

    const auto under = [] (int pixel, float origin, float ratio)
    { return jmax (0.0f, (origin + (float) pixel + 0.5f) * ratio - 0.5f); };
    const auto ratioX = (float) mask.width / place.wholeSize.x, ratioY = (float) mask.height / place.wholeSize.y;
    SxImageAlphaByte part ((int) tileSize.x, (int) tileSize.y);

    for (int y = 0; y < part.height; ++y)
        for (int x = 0; x < part.width; ++x)
            mask.sample (part.getRowPointer (y)[x], under (x, place.origin.x, ratioX),
                         under (y, place.origin.y, ratioY), ResampleMode::bilinear);

    return greysOf (part);
}
