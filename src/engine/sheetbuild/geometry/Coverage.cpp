#include "engine/sheetbuild/geometry/Coverage.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "framework/core/CheckedImage.h"

namespace
{
constexpr int rowsInBand = 16;

/** Takes what an EdgeTable covers into a picture of one channel. */
struct CoverageWriter
{
    const Image::BitmapData& pixels;
    uint8* line = nullptr;

    void setEdgeTableYPos (int y) { line = pixels.getLinePointer (y); }
    void handleEdgeTablePixel (int x, int level) { line[x] = (uint8) level; }
    void handleEdgeTablePixelFull (int x) { line[x] = 255; }
    void handleEdgeTableLine (int x, int width, int level) { std::fill_n (line + x, width, (uint8) level); }
    void handleEdgeTableLineFull (int x, int width) { handleEdgeTableLine (x, width, 255); }
};

/** For each band of rows the lines of the path that reach it, in pixels. */
std::vector<Path> sortIntoBands (const Path& path, const AffineTransform& toPixels, int numBands)
{
    std::vector<Path> bands ((size_t) numBands);

    for (PathFlatteningIterator line (path, toPixels); line.next();)
    {
        const Point<float> from (line.x1, line.y1), to (line.x2, line.y2);

        if (! (from.isFinite() && to.isFinite()))
            continue;

        const auto bandAt = [=] (float y) { return (int) jlimit (0.0f, (float) numBands - 1, y / rowsInBand); };

        for (auto i = bandAt (jmin (from.y, to.y)); i <= bandAt (jmax (from.y, to.y)); ++i)
        {
            auto& band = bands[(size_t) i];

            if (band.isEmpty() || band.getCurrentPosition() != from)
                band.startNewSubPath (from);

            band.lineTo (to);
        }
    }

    return bands;
}
}

// An EdgeTable gives every row as much room as its most crowded one needs, so a tall one is slow to make.
Image drawCoverage (const Path& path, const AffineTransform& toPixels, int width, int height)
{
    auto bands = sortIntoBands (path, toPixels, (height + rowsInBand - 1) / rowsInBand);
    Image image = createCheckedImage (Image::SingleChannel, width, height, false);
    const Image::BitmapData pixels (image, Image::BitmapData::writeOnly);

    const auto fillBand = [&] (size_t i)
    {
        const auto top = (int) i * rowsInBand, rows = jmin (rowsInBand, height - top);
        std::fill_n (pixels.getLinePointer (top), rows * pixels.lineStride, 0);
        bands[i].setUsingNonZeroWinding (path.isUsingNonZeroWinding());
        CoverageWriter writer { pixels };
        EdgeTable ({ 0, top, width, rows }, bands[i], {}).iterate (writer);
    };

    SharedCancel::forEach (bands.size(), fillBand);
    return image;
}
