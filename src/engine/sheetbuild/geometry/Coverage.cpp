#include "engine/sheetbuild/geometry/Coverage.h"

#include "engine/sheetbuild/SharedCancel.h"

namespace
{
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
}

Image drawCoverage (const Path& path, const AffineTransform& toPixels, int width, int height)
{
    constexpr int bands = 8;
    Image image (Image::SingleChannel, width, height, false, SoftwareImageType());
    const Image::BitmapData pixels (image, Image::BitmapData::writeOnly);

    const auto fillBand = [&] (size_t band)
    {
        const auto top = height * (int) band / bands, rows = height * ((int) band + 1) / bands - top;
        std::fill_n (pixels.getLinePointer (top), rows * pixels.lineStride, 0);
        CoverageWriter writer { pixels };
        EdgeTable ({ 0, top, width, rows }, path, toPixels).iterate (writer);
    };

    SharedCancel::forEach (bands, fillBand);
    return image;
}
