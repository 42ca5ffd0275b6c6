#pragma once

#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"

/** A piece of material as the planners look at it. The polygons must outlive it. */
struct PieceShape
{
    explicit PieceShape (const Polygons& polygons)
        : clipper (polygons)
        , edges (polygons)
    {
    }

    const PolygonBox& bounds() const { return clipper.bounds(); }

    PolygonClipper clipper;
    EdgeTree edges;
};

/** Whether a bar has material of its two pieces under the corners of its ends. */
bool barStandsOn (const PieceShape& startPiece, const PieceShape& endPiece, Point<float> start, Point<float> end,
                  double barWidthMM);
