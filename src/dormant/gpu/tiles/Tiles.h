#pragma once

#include "dormant/gpu/chain/SxGpuTextureSink.h"
#include "framework/image/PixelArea.h"

class SxImageAlphaByte;

// Pictures are filtered in square tiles that a texture can hold. A tile's inner rectangle is what it contributes; its
// outer one adds a margin, as far as the picture goes, for the neighbours that a filter reads.

SxRect tileInnerRect (const SxGpuSize& imageSize, int edge, int column, int row);

/** Each field of margins tells how far the result reaches beyond the inner rectangle on that side. */
SxRect tileOuterRect (const SxGpuSize& imageSize, int edge, int column, int row, int margin, SxRect* margins);

void tileCountsForSize (const SxGpuSize&, int edge, int* columns, int* rows);

// From a buffer of pixels whose first is the rectangle's top left one. The rectangle lies inside the picture.
void pasteRect (SxImageRgbaBytes*, const uint8* bytes, int rowBytes, const SxRect&);
void pasteTileInner (SxImageRgbaBytes*, const uint8* bytes, int rowBytes, const SxRect& outer, const SxRect& margins);
void pasteRectRedToMask (SxImageAlphaByte*, const uint8* bytes, int rowBytes, const SxRect&);
void pasteTileInnerRedToMask (SxImageAlphaByte*, const uint8* bytes, int rowBytes, const SxRect& outer,
                              const SxRect& margins);

/** Fills the part from the raster's pixels at (left, top) and on, as far as those reach. */
template <class Raster>
void copyPartOf (const Raster& raster, int left, int top, Raster& part)
{
    const auto area =
        PixelArea { left, top, left + part.width - 1, top + part.height - 1 }.within (raster.width, raster.height);

    for (int y = area.top; y <= area.bottom && ! area.isEmpty(); ++y)
        std::copy_n (raster.getRowPointer (y) + area.left, area.getWidth(),
                     part.getRowPointer (y - top) + (area.left - left));
}

/** One tile of a picture, margin included. */
struct SxGpuTile
{
    SxRect outer, margins;
    int width = 0, height = 0;
    SxGpuPlace place;

    bool isWholePicture() const { return (float) width == place.wholeSize.x && (float) height == place.wholeSize.y; }

    // The tile's rectangle of another raster, 0 where that does not reach. A raster that is just that is not copied.
    SxRef<const SxImageRgbaBytes> cut (const SxImageRgbaBytes&) const;
    SxRef<const SxImageAlphaByte> cut (const SxImageAlphaByte&) const;

    /** The same of up to three masks, as the red, green and blue of one picture. */
    SxRef<SxImageRgbaBytes> cutAsChannels (std::initializer_list<const SxImageAlphaByte*>) const;

    /** What lies under this tile of a guide that is stretched over the picture, with the texels that are blended in
        at its rim. */
    SxGpuTile inGuide (int guideWidth, int guideHeight) const;
};

/** No tile's inner edge is longer, whatever a pipeline asks for. */
inline int gpuTileLimit = std::numeric_limits<int>::max();

SxGpuTile tileAt (const SxGpuSize& imageSize, int edge, int column, int row, int margin);

/** Column by column, each from the top. None for an empty picture. */
std::vector<SxGpuTile> tilesOf (int width, int height, int edge, int margin);

/** At most 2000 pixels, and at most 95 % of what a texture can hold. */
int usualTileEdge();

/** The edge, or the smaller one on a machine with one processor. */
int tileEdgeByProcessors (int edge, int edgeForOne);

/** The whole pixels that a tap at that distance touches; a sane number for any float. */
int reachInPixels (float distance, int passes = 1);

bool maxTextureSizeAtLeast (int size);
