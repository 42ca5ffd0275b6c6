#pragma once

#include "core/Parallel.h"
#include "sheetbuild/BridgeBars.h"
#include "sheetbuild/SupportJoin.h"
#include "sheetbuild/SupportRegions.h"

/** Plans bars that hold every strong part of the artwork on its own: at regular stations along and across it, on short
    ways that look well, and without crowding. The joins' indices are those of regions, not of pieces.
    Throws std::runtime_error, "Cancelled" when told to stop. */
SupportJoins planStrongSupports (const std::vector<Polygons>& pieces, const std::vector<BridgeSegment>& drawnBridges,
                                 const std::vector<BridgeSegment>& extraBridges, const StrongSupportSettings&,
                                 double bridgeMM, double scale, const CancelCallback&);
