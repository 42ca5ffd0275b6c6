#pragma once

#include "engine/design/PageBridges.h"
#include "engine/design/SceneSimplifier.h"

#include <optional>

/** One of several sheets that are built together. */
struct StackedSheet
{
    const KelvaneDesign* design; // null for a sheet that stays as it is
    AffineTransform sheetToPage;
    PageBridges pageBridges {};                           // of a sheet that stays
    std::optional<KelvaneSheetSolution> supportsToTry {}; // before new ones are planned
    bool wasWhole = false;                                // and is to stay so, though all its bridges are fixed
};

/** A sheet after a scene operation. Of its earlier supports, if it had any, those that still stand are tried first. */
StackedSheet getStackedSheet (const SceneSheetSnapshot&, const AffineTransform& sheetToPage,
                              const KelvaneSheetSolution& earlierSupports);

/** Builds a stack, the last sheet in front. Every sheet is planned with the bridges of those in front of it as its
    extra bridges, and waits for them only where it needs them. The results are those of building one after the other,
    but that a sheet does not know the further bars that one in front got for what was loose with the planned ones. */
std::vector<KelvaneSheetResult> buildSheetStack (const std::vector<StackedSheet>&);
