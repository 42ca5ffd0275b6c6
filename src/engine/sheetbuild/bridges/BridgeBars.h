#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"
#include "framework/core/Parallel.h"

/** A bar to be laid across the sheet. */
struct BridgeSegment
{
    Point<float> start, end;
    bool extend = false; // a hair longer at both ends, so that it overlaps the material it ends at
    double widthMM = 0;  // 0 or less: the sheet's bridge width
};

/** Where a bar crosses a gap of the sheet. */
struct BridgeSpan
{
    /** One end of the crossing. */
    struct End
    {
        PolygonPoint point;
        PolygonPoint direction; // unit vector along the bar, from start to end
        bool anchored = false;  // material lies just beyond it
    };

    Polygons gap; // the part of the gap that the bar covers
    End start, end;
    double length = 0; // the shortest way over the gap within the bar
    double widthMM = 0;
};

using BridgeSpans = std::vector<BridgeSpan>;

struct BridgeBar
{
    Polygons material; // overlapping parts, not united
    BridgeSpans spans;
};

/** The outline of a straight bar; empty when it has no length. */
Path segmentBar (Point<float> start, Point<float> end, double widthMM, bool extend);

/** The bar of each segment. Where a long enough gap has slanted edges the bar bends, so that it meets them square,
    unless it would then leave the area of the sheet. Throws Cancelled when told to stop. */
std::vector<BridgeBar> shapeBridgeBars (const Polygons& sheet, const std::vector<BridgeSegment>&, double bridgeMM,
                                        const CancelCallback&, const Polygons* sheetArea = nullptr);
