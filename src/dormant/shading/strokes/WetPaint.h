#pragma once

#include "dormant/effects/support/Bytes.h"
#include "dormant/shading/strokes/DabTable.h"

/** Laying one pixel over another without a division. Bytes stand for 0 to 1. */
struct WetBlendTables
{
    using Table = std::array<ByteTable, 256>;

    Table product; // [i][j] is i * j
    Table ratio;   // i / j, at most 1; 0 for j = 0
    Table over;    // i + j - i * j
};

/** Built on the first call, on any thread. */
const WetBlendTables& buildWetBlendTables();

/** The tile, the paint that the brush carries, takes up a share of the canvas under the dab and then leaves a share of
    itself there. It has at least the dab's size; the table may be null. */
void stampWetDab (SxImageRgbaBytes& canvas, SxImageRgbaBytes& tile, const SxPoint& point, SxBrush&, float deposit,
                  float angleRadians, float pickUp, const DabTable*);
