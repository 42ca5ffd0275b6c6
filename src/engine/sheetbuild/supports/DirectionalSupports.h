#pragma once

#include "engine/sheetbuild/ComposedShapes.h"
#include "engine/sheetbuild/supports/SupportJoin.h"
#include "framework/core/Parallel.h"

/** What one shape left as a unit: the material it added, or the islands that a cut left inside its own holes. */
struct ShapeRegion
{
    Polygons area;
    bool island;
};

/** The regions of all shapes, each without what later shapes cut away. The start is the sheet before the first shape.
 */
std::vector<ShapeRegion> findShapeRegions (const ComposedShapes&, const Polygons& start, const CancelCallback&);

struct DirectionalSupports
{
    SupportJoins joins;
    int internal = 0; // the first ones, which join parts of one unit
};

/** Joins the parts of every region to one another and ties each region to the frame by straight bars: one or two,
    as the pattern has it, or all loose pieces together on all four sides, which needs no regions.
    Throws Cancelled when told to stop. */
DirectionalSupports planDirectionalSupports (const std::vector<ShapeRegion>&, const std::vector<Polygons>& pieces,
                                             int pattern, double bridgeMM, const CancelCallback&);
