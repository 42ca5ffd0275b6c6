#pragma once

#include "engine/sheetbuild/geometry/SheetArea.h"
#include "engine/sheetbuild/supports/SupportJoin.h"

/** Ties parts of the sheet that lie in different pieces: with short straight joins that stay on the sheet and end in
   firm material. What no such join reaches stays loose. Throws Cancelled for the current SharedCancel. */
SupportJoins tieLooseParts (const std::vector<Polygons>& parts, const std::vector<size_t>& pieceOfPart,
                            const SheetArea&, double bridgeMM);
