#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"
#include "framework/core/Parallel.h"

/** The places where the material is narrower than 0.1 mm, as areas to take away. Such a strip is left where artwork
   runs along the edge of the sheet or along other artwork. It burns away in the cut, yet on paper it holds a piece. */
Polygons findHairlines (const Polygons& sheet, const CancelCallback&);
