#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"

/** How much outline runs near a place: the edges of a polygon list in square cells, each listed in every cell that its
    box overlaps. */
class EdgeGrid
{
public:
    EdgeGrid (const Polygons&, double cellSizeMM);

    /** The summed length of the edges whose middle lies within the radius; an edge counts once for every cell looked at
        that lists it, so that long edges weigh more. */
    double edgeLengthNear (PolygonPoint, double radius) const;

private:
    struct Edge
    {
        PolygonPoint middle;
        double length;
    };

    double cell, left = 0, top = 0, right = 0, bottom = 0;
    int columns, rows;
    std::vector<size_t> firstInCell; // one more than there are cells
    std::vector<Edge> edges;
};
