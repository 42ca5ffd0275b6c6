#pragma once

#include "dormant/gpu/chain/SxGpuStage.h"
#include "dormant/gpu/tiles/Tiles.h"
#include "framework/image/SxImageAlphaByte.h"

/** The filters for one tile, in the order they are added, and the pictures that they borrow. */
class SxGpuTileChain
{
public:
    explicit SxGpuTileChain (const SxGpuTile& tileToFilter)
        : tile (tileToFilter)
    {
    }

    const SxGpuTile tile;

    /** A new filter, for the caller to initialise. Its program is kept for the next tile and the next picture. */
    template <class Filter>
    Filter& add()
    {
        auto filter = std::make_unique<Filter>();
        auto& added = *filter;

        if constexpr (std::is_base_of_v<SxGpuStage, Filter>)
            added.useProgramCache = added.checkCachedProgramSource = true;

        stages.push_back (std::move (filter));
        return added;
    }

    /** Holds a raster for as long as the filters live. */
    template <class Raster>
    Raster& keep (SxRef<Raster> raster)
    {
        rasters.push_back (raster);
        return *raster;
    }

    /** This tile of a mask, as opaque greys. */
    const SxImageRgbaBytes& cutAsGreys (const SxImageAlphaByte&);

    /** This tile of a guide of any size, for a filter that is told here where it lies. */
    const SxImageRgbaBytes& cutGuide (SxGpuStage& filter, const SxImageRgbaBytes& guide);

    /** Filters these pixels, of the tile's size, in place of the picture's. */
    void replaceInput (SxRef<const SxImageRgbaBytes> pixels) { input = std::move (pixels); }

    /** Links the filters, runs them on the source's tile and writes its inner part into the destination. */
    bool run (const SxImageRgbaBytes& source, SxImageRgbaBytes& destination);

private:
    SxRef<const SxImageRgbaBytes> input;
    std::vector<SxRef<const SxSmartPtr>> rasters;
    std::vector<std::unique_ptr<SxGpuTextureSource>> stages;
};

using BuildTileChain = std::function<void (SxGpuTileChain&)>;

// These hold the context for their whole run. They stop with false at a tile that GL fails on, which keeps its pixels.

/** Filters a picture in place, with a chain that is built anew for each tile. */
bool filterInTiles (SxImageRgbaBytes& image, int edge, int margin, const BuildTileChain&);

/** The same from one picture into another of its size. */
bool filterInTiles (const SxImageRgbaBytes& source, SxImageRgbaBytes& destination, int edge, int margin,
                    const BuildTileChain&);

/** Filters a picture in place with the caller's chain, which is linked already and serves for all tiles. */
bool runGpuFilterTiled (SxImageRgbaBytes* image, SxGpuTextureSink* firstStage, SxGpuTextureSource* lastStage,
                        float margin, int tileLimit);

/** A mask as opaque greys. */
SxRef<SxImageRgbaBytes> greysOf (const SxImageAlphaByte&);

/** The same for a filter that renders a tile: what lies there of a mask that is stretched over the whole picture. */
SxRef<SxImageRgbaBytes> greysUnderTile (const SxImageAlphaByte&, const SxGpuPlace&, const SxGpuSize& tileSize);
