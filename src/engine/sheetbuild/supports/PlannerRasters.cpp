#include "engine/sheetbuild/supports/PlannerRasters.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"
#include "engine/sheetbuild/supports/SupportRegions.h"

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

/** On all cores, a band of rows each. */
Image rasterize (const Polygons& polygons, const AffineTransform& transform, int width, int height)
{
    constexpr int bands = 8;
    const auto path = polygonsToPath (polygons);
    Image image (Image::SingleChannel, width, height, false, SoftwareImageType());
    const Image::BitmapData pixels (image, Image::BitmapData::writeOnly);

    const auto fillBand = [&] (size_t band)
    {
        const auto top = height * (int) band / bands, rows = height * ((int) band + 1) / bands - top;
        std::fill_n (pixels.getLinePointer (top), rows * pixels.lineStride, 0);
        CoverageWriter writer { pixels };
        EdgeTable ({ 0, top, width, rows }, path, transform).iterate (writer);
    };

    SharedCancel::forEach (bands, fillBand);
    return image;
}
}

PlannerRasters::PlannerRasters (const std::vector<Polygons>& pieces, const PlannerLog& log)
{
    const auto material = joinPieces (pieces);
    const auto bounds = boundsOf (material);
    const auto width = jmax (1.0, bounds.getWidth()), height = jmax (1.0, bounds.getHeight());
    scale = jmin (8.0, 4000.0 / jmax (width, height));
    origin = { bounds.getX(), bounds.getY() };

    Polygons details;

    for (size_t i = 0; i < pieces.size(); ++i)
        for (size_t k = 0; k < pieces[i].size(); ++k)
            if (i > 0 ? k == 0 : k > 0 && std::abs (signedArea (pieces[i][k])) < largeOpeningMM2)
                details.push_back (pieces[i][k]);

    const auto toPixels = AffineTransform::translation ((float) -origin.x, (float) -origin.y).scaled ((float) scale);
    const auto columns = jmax (1, (int) std::ceil (scale * width) + 1);
    const auto rows = jmax (1, (int) std::ceil (scale * height) + 1);
    solid = rasterize (material, toPixels, columns, rows);
    detail = rasterize (details, toPixels, columns, rows);

    solidPixels = std::make_unique<Image::BitmapData> (solid, Image::BitmapData::readOnly);
    detailPixels = std::make_unique<Image::BitmapData> (detail, Image::BitmapData::readOnly);
    log.savePictures (solid, detail);
}
