#pragma once

#include "engine/sheetbuild/bridges/BridgeBars.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"

// What keeps a planned bar from holding with less than its width.

/** Moves a bar that the edge of the sheet would cut lengthwise inwards, by at most its width, and lengthens it to the
    material that it then meets. It stays where it is when there is no room. */
void moveBarOntoSheet (Point<float>& start, Point<float>& end, double widthMM, const EdgeTree& sheetArea,
                       const EdgeTree& material);

/** Lets a bar reach half its width into the material that it ends on, as far as there is any: so it still holds when
    somebody moves it by a hair. */
void reachIntoMaterial (Point<float>& end, Point<float> otherEnd, const EdgeTree& material, double widthMM);

/** Whether a bar leads from material to material. It does not where an end hangs free, where its middle line leaves the
    sheet, or where all is material without it. */
bool tiesSomething (const BridgeSegment&, const PolygonClipper& material, const PolygonClipper& sheetArea);
