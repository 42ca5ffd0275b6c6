#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"
#include "framework/core/Parallel.h"

// What holds on paper, but burns away in the cut. All are areas to take away.

/** The places where the material is narrower than 0.1 mm. Such a strip is left where artwork runs along the edge of the
    sheet or along other artwork. */
Polygons findHairlines (const Polygons& sheet, const CancelCallback&);

/** Has the hairlines taken off the sheet, and then its weak necks, which are narrower than 0.2 mm: by these alone two
    parts of some size hang together. One search finds both.
    @param takeOff  changes the sheet itself; not called with nothing */
void takeOffWeakPlaces (const Polygons& sheet, double leastAreaOfPartsMM2,
                        const std::function<void (const Polygons&)>& takeOff, const CancelCallback&);

/** The necks alone, hairlines among them. */
Polygons findWeakNecks (const Polygons& sheet, double leastAreaOfPartsMM2, const CancelCallback&);
