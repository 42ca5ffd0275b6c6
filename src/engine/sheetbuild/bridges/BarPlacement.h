#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"

// What keeps a planned bar from holding with less than its width.

/** Moves a bar that the edge of the sheet would cut lengthwise inwards, by at most its width, and lengthens it to the
    material that it then meets. It stays where it is when there is no room. */
void moveBarOntoSheet (Point<float>& start, Point<float>& end, double widthMM, const EdgeTree& sheetArea,
                       const EdgeTree& material);

/** Whether at least half the width of a bar lies on the sheet wherever it spans a gap. */
bool staysOnSheet (const BridgeSegment&, const PolygonClipper& sheetArea, const PolygonClipper& material);

/** Whether nothing leads from one end of a short bar to the other once the hairlines are taken out of the material,
    which holds the bar already. */
bool isBarCutThrough (const BridgeSegment&, const PolygonClipper& material, const PolygonClipper& hairlines);
