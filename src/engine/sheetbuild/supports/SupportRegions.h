#pragma once

#include "engine/sheetbuild/geometry/BoxTree.h"
#include "engine/sheetbuild/supports/PlannerLog.h"
#include "framework/core/Parallel.h"

/** How densely the strong planner sets its bars. */
struct StrongSupportSettings
{
    double stationSpacingMM = 70.0; // a bar about this often along a region
    double standAloneSpanMM = 30.0; // from this size on a part of a piece is held on its own
    double widthFactor = 1.0;       // the planning width in bridge widths
    bool crossPairs = false;        // wide regions get pairs of bars across, too
    bool areaWidths = true;         // narrower bars for small pieces

    static StrongSupportSettings strong() { return {}; }

    /** Denser on sheets that are placed larger; scale is that of the stencil settings. */
    static StrongSupportSettings stronger (double scale)
    {
        const auto s = jlimit (0.001, 1000.0, scale);
        return { 19.6 / s, 8.4 / s, 1.0, true, false };
    }
};

/** A short stretch of a region's outline, where a bar may begin or end. */
struct RegionEdge
{
    PolygonPoint a, b;
    double weight; // how much dearer it makes a bar: up to 3 times amid fine detail, and twice as much in holes
};

/** A part of a piece that is strong enough to be held as one: the unit that gets bars. */
struct SupportRegion
{
    size_t piece;
    double area;      // of the outline that defines it
    double pieceArea; // decides how wide its bars are
    std::vector<RegionEdge> edges;
    std::vector<size_t> starts; // the edges where a bar may start
    PolygonBox box;
    BoxTree tree; // over the edges

    double longerSide() const { return jmax (box.getWidth(), box.getHeight()); }
};

/** Holes of the frame from this size on are openings, not artwork. */
constexpr double largeOpeningMM2 = 2500.0;

/** Cuts the pieces into regions where they are weak: at necks, and where long thin members let large parts swing.
    Region 0 is the frame's main region. Throws Cancelled when told to stop. */
std::vector<SupportRegion> findSupportRegions (const std::vector<Polygons>& pieces, const StrongSupportSettings&,
                                               double bridgeMM, const CancelCallback&, PlannerLog&);

/** Gives the regions their boxes and trees. */
void indexRegionEdges (std::vector<SupportRegion>&);
