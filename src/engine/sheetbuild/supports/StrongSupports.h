#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"
#include "engine/sheetbuild/geometry/SheetArea.h"
#include "engine/sheetbuild/supports/SupportJoin.h"
#include "engine/sheetbuild/supports/SupportRegions.h"
#include "framework/core/Parallel.h"

/** Bridges beside the sheet's own. */
struct ExtraBridges
{
    std::function<std::vector<BridgeSegment>()> get; // may wait for them
    std::function<bool()> areKnown;                  // false while there is time; may be empty
};

/** Plans bars that hold every strong part of the artwork on its own: at regular stations along and across it, on short
    ways that look well, and without crowding. It likes to continue the extra bridges and asks for them late.
    Throws std::runtime_error, Cancelled when told to stop. */
SupportJoins planStrongSupports (const std::vector<Polygons>& pieces, const SheetArea&,
                                 const std::vector<BridgeSegment>& drawnBridges, const ExtraBridges&,
                                 const StrongSupportSettings&, double bridgeMM, double scale, const CancelCallback&);
