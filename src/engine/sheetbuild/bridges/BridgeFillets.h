#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"

/** Material that rounds the inner corners where bars meet the sheet, so that thin bridges do not tear off there. */
struct BridgeFillets
{
    Polygons polygons;
    Polygons overlaps; // narrow strips that reach into the material, so that uniting leaves no hairline gaps
};

/** The fillets at every anchored end of the spans. The sheet holds all bars already.
    Throws Cancelled when told to stop. */
BridgeFillets buildBridgeFillets (const Polygons& sheet, const BridgeSpans&, double bridgeMM, const CancelCallback&);
