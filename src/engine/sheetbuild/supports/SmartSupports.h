#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"
#include "engine/sheetbuild/supports/SupportJoin.h"
#include "framework/core/Parallel.h"

/** How bridges are sized to what they hold, and which necks are worth a support. */
struct SmartSupportSettings
{
    double neckFactor = 1.0;         // material narrower than this many bridge widths is a neck
    double minIslandExtentMM = 40.0; // only parts of a piece at least this long are tied together
    double fullWidthRatio = 3.5;     // a piece this many bridge widths across takes bridges of full width
    double minWidthFactor = 0.5;
    double minBridgeWidthMM = 0.5; // on the page, whatever the factor
};

/** The width factor of a bridge that holds a piece of some area; scale is that of the stencil settings. */
double bridgeWidthFactor (double areaMM2, double bridgeMM, double scale, const SmartSupportSettings& = {});

/** Sizes the joins to the pieces they connect, and appends joins that tie the large parts of one piece across its thin
    necks; a drawn bridge over a neck counts as such a join. Throws Cancelled when told to stop. */
void planSmartSupports (const std::vector<Polygons>& pieces, const std::vector<BridgeSegment>& drawnBridges,
                        SupportJoins&, double bridgeMM, double scale, const CancelCallback&,
                        const SmartSupportSettings& = {});
