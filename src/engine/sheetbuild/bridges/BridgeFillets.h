#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"

/** Rounds the inner corners where bars meet the sheet, so that thin bridges do not tear off there: every anchored end
   of a bar gets further material, which reaches a hair into what it touches.
    @param sheet  holds all bars already, whether united with them or not
    Throws Cancelled when told to stop. */
void buildBridgeFillets (std::vector<BridgeBar>&, const Polygons& sheet, double bridgeMM, const CancelCallback&);
