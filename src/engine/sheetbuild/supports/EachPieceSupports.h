#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"
#include "engine/sheetbuild/supports/SupportJoin.h"
#include "framework/core/Parallel.h"

/** Which joins every piece gets to its neighbours. */
struct EachPiecePattern
{
    bool horizontal; // the preferred axis
    bool two;        // on both sides of the piece, not only on the nearer one
    bool both;       // one join along either axis
};

/** Gives every piece but the first joins of its own to neighbouring pieces in the directions of the pattern, then joins
    groups that do not hang on the first piece yet. Throws Cancelled when told to stop. */
SupportJoins planEachPieceSupports (const std::vector<Polygons>& pieces, const EachPiecePattern&, double bridgeMM,
                                    const CancelCallback&);
