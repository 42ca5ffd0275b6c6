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
    int mostPieces = std::numeric_limits<int>::max(); // when their bars leave more, new supports are planned after all
};

/** What a build has to do with other sheets, which may be in the making at the same time. Each may be empty. */
struct SheetNeighbours
{
    /** Further bridges, in fractions of the sheet, that the strong planner likes to continue. Asked as late as can be,
        and by no other planner, so it may wait for them. */
    std::function<KelvaneBridgeList()> getExtraBridges;

    /** Is given the bridges of this sheet as soon as they are planned, once. Should something be loose even with them,
        it gets further ones that nobody else knows of. */
    std::function<void (const KelvaneBridgeList&)> passOnSupports {};
};

/** Turns the shapes of one sheet into one connected piece of material: unites and cuts them in list order, adds the
    drawn bridges, ties loose pieces with the support pattern of the settings and rounds the corners at the bridges.

    @param fullSheet        start from the whole sheet, else from a frame as wide as the borders
    @param planSupports     false: only compose the outline (fast; the result is then not `valid`)
    @param sheetOutline     replaces the plain rectangle when neither null nor empty
    @param previousSolution supports to use instead of planning

    Never throws: what goes wrong stands in the result's `error`, "Cancelled" when the callback said so. The callback is
    asked in the calling thread only. Several sheets may be built at once. */
KelvaneSheetResult buildSheetGeometry (const std::vector<KelvaneSheetShape>& shapes, bool fullSheet, double widthMM,
                                       double heightMM, const KelvaneTextSheet& settings,
                                       const CancelCallback& cancelled = {}, bool planSupports = true,
                                       const Path* sheetOutline = nullptr,
                                       const KelvaneSheetSolution* previousSolution = nullptr,
                                       const SheetNeighbours& = {});
