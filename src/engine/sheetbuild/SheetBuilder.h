#pragma once

#include "engine/sheetbuild/KelvaneSheetResult.h"
#include "engine/sheetbuild/KelvaneSheetShape.h"
#include "engine/sheetbuild/KelvaneTextSheet.h"
#include "framework/core/Parallel.h"

/** The supports of an earlier build, to be applied again instead of planning new ones. */
struct KelvaneSheetSolution
{
    KelvaneBridgeList bridges;
    int internalSupports = 0;
};

/** Turns the shapes of one sheet into one connected piece of material: unites and cuts them in list order, adds the
    drawn bridges, ties loose pieces with the support pattern of the settings and rounds the corners at the bridges.

    @param fullSheet        start from the whole sheet, else from a frame as wide as the borders
    @param planSupports     false: only compose the outline (fast; the result is then not `valid`)
    @param sheetOutline     replaces the plain rectangle when neither null nor empty
    @param previousSolution supports to use instead of planning
    @param extraBridges     further bridges, in fractions of the sheet, that the strong planner likes to continue

    Never throws: what goes wrong stands in the result's `error`, "Cancelled" when the callback said so. The callback is
    asked in the calling thread only. Several sheets may be built at once. */
KelvaneSheetResult buildSheetGeometry (const std::vector<KelvaneSheetShape>& shapes, bool fullSheet, double widthMM,
                                       double heightMM, const KelvaneTextSheet& settings,
                                       const CancelCallback& cancelled = {}, bool planSupports = true,
                                       const Path* sheetOutline = nullptr,
                                       const KelvaneSheetSolution* previousSolution = nullptr,
                                       const KelvaneBridgeList* extraBridges = nullptr);
