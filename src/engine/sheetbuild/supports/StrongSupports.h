#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"
#include "engine/sheetbuild/supports/SupportJoin.h"
#include "engine/sheetbuild/supports/SupportRegions.h"
#include "framework/core/Parallel.h"

/** Bridges that the planner likes to continue, and that may still be in the making. */
struct ExtraBridges
{
    std::function<std::vector<BridgeSegment>()> get;   // waits for them
    std::function<std::vector<BridgeSegment>()> guess; // waits less long, and is mostly right
    std::function<bool()> isGuessLate;                 // empty: never
};

/** Plans bars that hold every strong part of the artwork on its own: at regular stations along and across it, on short
    ways that look well, and without crowding.
    Throws std::runtime_error, Cancelled when told to stop. */
SupportJoins planStrongSupports (const std::vector<Polygons>& pieces, const std::vector<BridgeSegment>& drawnBridges,
                                 const ExtraBridges&, const StrongSupportSettings&, double bridgeMM, double scale,
                                 const CancelCallback&);
