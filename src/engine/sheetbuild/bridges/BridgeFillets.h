#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"

/** Rounds the inner corners where bars meet the sheet, so that thin bridges do not tear off there: every anchored end
   of a bar gets further material, which reaches a hair into what it touches but never closes a narrow cut.
    Throws Cancelled when told to stop.
    @param sheet           without the bars
    @param materialOfBars  as far as it lies on the sheet */
void buildBridgeFillets (std::vector<BridgeBar>&, const Polygons& sheet, const Polygons& materialOfBars,
                         double bridgeMM, const CancelCallback&);
