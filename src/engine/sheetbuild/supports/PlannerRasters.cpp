#include "engine/sheetbuild/supports/PlannerRasters.h"

#include "engine/sheetbuild/geometry/Coverage.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"
#include "engine/sheetbuild/supports/SupportRegions.h"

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
    solid = drawCoverage (polygonsToPath (material), toPixels, columns, rows);
    detail = drawCoverage (polygonsToPath (details), toPixels, columns, rows);

    solidPixels = std::make_unique<Image::BitmapData> (solid, Image::BitmapData::readOnly);
    detailPixels = std::make_unique<Image::BitmapData> (detail, Image::BitmapData::readOnly);
    log.savePictures (solid, detail);
}
