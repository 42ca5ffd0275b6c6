#pragma once

#include "engine/sheetbuild/geometry/PolygonClipper.h"

/** A straight bar from a group of pieces to the frame. */
struct FrameCandidate
{
    Point<float> start, end;
    double length = std::numeric_limits<double>::max(); // before its ends were aligned; the largest: there is no bar

    bool found() const { return length < std::numeric_limits<double>::max(); }
};

/** The bar that leaves the group on its centre line in one of four directions and ends at the first outline of the
   frame piece. */
FrameCandidate findEdgeBar (const PolygonClipper& group, const PolygonClipper& frame, bool horizontal, bool positive,
                            double barWidthMM);

/** Slides a straight bar sideways, by at most one and a half widths, to a line where both ends land on material that is
    wide enough, and trims it there. The direction is that from start to end as a unit vector. */
void alignBarToLandings (Point<float>& start, Point<float>& end, PolygonPoint direction,
                         const PolygonClipper& startPiece, const PolygonClipper& endPiece, double barWidthMM);

/** The same with the direction taken from the ends. */
void alignBarToLandings (Point<float>& start, Point<float>& end, const PolygonClipper& startPiece,
                         const PolygonClipper& endPiece, double barWidthMM);
