#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"
#include "framework/core/Parallel.h"

// What holds on paper, but burns away in the cut. All are areas to take away.

/** The places where the material is narrower than 0.1 mm. Such a strip is left where artwork runs along the edge of the
    sheet or along other artwork. */
Polygons findHairlines (const Polygons& sheet, const CancelCallback&);

struct WeakPlaces
{
    Polygons hairlines;
    Polygons necks; // narrower than 0.2 mm: by these alone two parts of some size hang together
};

/** Both in one search. */
WeakPlaces findWeakPlaces (const Polygons& sheet, double leastAreaOfPartsMM2, const CancelCallback&);

/** The necks alone, hairlines among them. */
Polygons findWeakNecks (const Polygons& sheet, double leastAreaOfPartsMM2, const CancelCallback&);
