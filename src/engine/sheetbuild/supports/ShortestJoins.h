#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"
#include "engine/sheetbuild/supports/SupportJoin.h"
#include "framework/core/Parallel.h"

/** Ties every piece after the root to the others with the shortest joins: a tree that grows from the root by the piece
    nearest to it, each join then moved to where a bridge can land. Returns the joins in the order of growth.
    Throws Cancelled when told to stop. */
SupportJoins solveShortestJoins (const std::vector<Polygons>& pieces, size_t root, const CancelCallback&,
                                 double bridgeMM);

/** A join that is shorter than wide, as between pieces that meet corner to corner, holds with its length only. Unless
   it stands on both its pieces, its ends are moved as those of the shortest joins are. Throws as above. */
void landShortJoins (SupportJoins&, const std::vector<Polygons>& pieces, const CancelCallback&, double bridgeMM);
