#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"
#include "engine/sheetbuild/supports/PlannerLog.h"

/** The sheet's material and, apart from it, its artwork as pictures: quick to ask what lies at a place. */
class PlannerRasters
{
public:
    PlannerRasters (const std::vector<Polygons>& pieces, const PlannerLog&);

    /** Whether there is material; nothing outside the sheet. */
    bool isSolid (double x, double y) const { return isSet (*solidPixels, x, y); }

    /** Whether the place lies within the outline of a loose piece or of a smaller hole of the frame. */
    bool isDetail (double x, double y) const { return isSet (*detailPixels, x, y); }

private:
    PolygonPoint origin;
    double scale;
    Image solid, detail;
    std::unique_ptr<Image::BitmapData> solidPixels, detailPixels;

    bool isSet (const Image::BitmapData& pixels, double x, double y) const
    {
        const auto column = (int) std::floor ((x - origin.x) * scale), row = (int) std::floor ((y - origin.y) * scale);
        return isPositiveAndBelow (column, pixels.width) && isPositiveAndBelow (row, pixels.height)
               && *pixels.getPixelPointer (column, row) >= 128;
    }
};
