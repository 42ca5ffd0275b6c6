#pragma once

#include "engine/sheetbuild/geometry/SheetArea.h"
#include "engine/sheetbuild/supports/SupportJoin.h"

/** Ties what hangs neither on the first piece nor, through the joins that there are, on one that does: with short
    straight joins that stay on the sheet and end in firm material. What no such join reaches stays loose.
    Throws Cancelled for the current SharedCancel. */
SupportJoins tieLoosePieces (const std::vector<Polygons>& pieces, const SupportJoins& joins, const SheetArea&,
                             double bridgeMM);
