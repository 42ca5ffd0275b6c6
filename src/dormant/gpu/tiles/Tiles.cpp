#include "dormant/gpu/tiles/Tiles.h"

#include "framework/core/SharedHelpers.h"
#include "framework/image/SxImageAlphaByte.h"

namespace
{
SxRect rectOf (int left, int top, int right, int bottom)
{
    return { (float) left, (float) top, (float) right, (float) bottom };
}

SxGpuTile makeTile (const SxRect& outer, const SxRect& margins, const SxGpuSize& wholeSize)
{
    const auto area = PixelArea::of (outer);
    return { outer, margins, area.getWidth(), area.getHeight(), { { outer.left, outer.top }, wholeSize } };
}

/** Calls copyRow (bytes, x, y, pixelCount) for each row of the inner rectangle. */
template <class CopyRow>
void forEachInnerRow (const uint8* bytes, int rowBytes, const SxRect& outer, const SxRect& margins, CopyRow copyRow)
{
    const auto inner = PixelArea::of ({ outer.left + margins.left, outer.top + margins.top, outer.right - margins.right,
                                        outer.bottom - margins.bottom });

    for (int y = inner.top; y <= inner.bottom; ++y)
        copyRow (bytes + (size_t) (y - (int) outer.top) * (size_t) rowBytes + (size_t) margins.left * 4, inner.left, y,
                 inner.getWidth());
}

template <class Raster>
SxRef<const Raster> cutRaster (const Raster& raster, const SxGpuTile& tile)
{
    const auto left = (int) tile.outer.left, top = (int) tile.outer.top;

    if (left == 0 && top == 0 && tile.width == raster.width && tile.height == raster.height)
        return SxRef<const Raster>::share (&raster);

    auto part = makeRef<Raster> (tile.width, tile.height);
    copyPartOf (raster, left, top, *part);
    return part;
}
}

SxRect tileInnerRect (const SxGpuSize& imageSize, int edge, int column, int row)
{
    return rectOf (edge * column, edge * row, jmin (edge * (column + 1), (int) imageSize.x) - 1,
                   jmin (edge * (row + 1), (int) imageSize.y) - 1);
}

SxRect tileOuterRect (const SxGpuSize& imageSize, int edge, int column, int row, int margin, SxRect* margins)
{
    const auto inner = PixelArea::of (tileInnerRect (imageSize, edge, column, row));
    const auto outer =
        PixelArea { inner.left - margin, inner.top - margin, inner.right + margin, inner.bottom + margin }.within (
            (int) imageSize.x, (int) imageSize.y);

    *margins =
        rectOf (inner.left - outer.left, inner.top - outer.top, outer.right - inner.right, outer.bottom - inner.bottom);
    return rectOf (outer.left, outer.top, outer.right, outer.bottom);
}

void tileCountsForSize (const SxGpuSize& size, int edge, int* columns, int* rows)
{
    *columns = (int) std::ceil (size.x / (float) edge);
    *rows = (int) std::ceil (size.y / (float) edge);
}

void pasteRect (SxImageRgbaBytes* image, const uint8* bytes, int rowBytes, const SxRect& rect)
{
    pasteTileInner (image, bytes, rowBytes, rect, {});
}

void pasteTileInner (SxImageRgbaBytes* image, const uint8* bytes, int rowBytes, const SxRect& outer,
                     const SxRect& margins)
{
    forEachInnerRow (bytes, rowBytes, outer, margins,
                     [image] (const uint8* row, int x, int y, int count) {
                         std::copy_n (reinterpret_cast<const SxRgbaPixel*> (row), count, image->getRowPointer (y) + x);
                     });
}

void pasteRectRedToMask (SxImageAlphaByte* mask, const uint8* bytes, int rowBytes, const SxRect& rect)
{
    pasteTileInnerRedToMask (mask, bytes, rowBytes, rect, {});
}

void pasteTileInnerRedToMask (SxImageAlphaByte* mask, const uint8* bytes, int rowBytes, const SxRect& outer,
                              const SxRect& margins)
{
    forEachInnerRow (bytes, rowBytes, outer, margins,
                     [mask] (const uint8* row, int x, int y, int count)
                     {
                         for (int i = 0; i < count; ++i)
                             mask->getRowPointer (y)[x + i] = row[i * 4 + 1];
                     });
}

SxRef<const SxImageRgbaBytes> SxGpuTile::cut (const SxImageRgbaBytes& image) const { return cutRaster (image, *this); }

SxRef<const SxImageAlphaByte> SxGpuTile::cut (const SxImageAlphaByte& mask) const { return cutRaster (mask, *this); }

SxGpuTile SxGpuTile::inGuide (int guideWidth, int guideHeight) const
{
    const double ratioX = guideWidth / (double) place.wholeSize.x, ratioY = guideHeight / (double) place.wholeSize.y;
    const auto area = PixelArea { (int) (outer.left * ratioX) - 1, (int) (outer.top * ratioY) - 1,
                                  (int) ((outer.right + 1) * ratioX) + 1, (int) ((outer.bottom + 1) * ratioY) + 1 }
                          .within (guideWidth, guideHeight);

    return makeTile (rectOf (area.left, area.top, area.right, area.bottom), {}, gpuSize (guideWidth, guideHeight));
}

SxRef<SxImageRgbaBytes> SxGpuTile::cutAsChannels (std::initializer_list<const SxImageAlphaByte*> masks) const
{
    auto channels = makeRef<SxImageRgbaBytes> (width, height);
    int channel = 0;

    for (auto* mask : masks)
        channels->insertChannel (*cut (*mask), ++channel);

    return channels;
}

SxGpuTile tileAt (const SxGpuSize& imageSize, int edge, int column, int row, int margin)
{
    SxRect margins;
    const auto outer = tileOuterRect (imageSize, edge, column, row, margin, &margins);
    return makeTile (outer, margins, imageSize);
}

std::vector<SxGpuTile> tilesOf (int width, int height, int edge, int margin)
{
    constexpr int smallestUsefulEdge = 256;
    const int longerSide = jmax (width, height);
    margin = jlimit (0, longerSide, margin);

    if (! maxTextureSizeAtLeast (longerSide))
        edge = jmin (edge, jmax (getMaxTextureSize() - 2 * margin, smallestUsefulEdge));

    edge = jmax (1, jmin (edge, gpuTileLimit, longerSide));

    const auto size = gpuSize (width, height);
    std::vector<SxGpuTile> tiles;
    int columns = 0, rows = 0;
    tileCountsForSize (size, edge, &columns, &rows);

    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < rows; ++row)
            tiles.push_back (tileAt (size, edge, column, row, margin));

    return tiles;
}

int usualTileEdge() { return (int) jmin (2000.0f, (float) getMaxTextureSize() * 0.95f); }

int tileEdgeByProcessors (int edge, int edgeForOne) { return getNumCpusCached() < 2 ? edgeForOne : edge; }

int reachInPixels (float distance, int passes)
{
    constexpr double beyondAnyPicture = 1 << 20;
    const auto reach = std::ceil (std::abs ((double) distance)) * jmax (passes, 1);
    return reach > 0 ? (int) std::min (reach, beyondAnyPicture) : 0;
}

bool maxTextureSizeAtLeast (int size) { return getMaxTextureSize() >= size; }
