#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"

// Operations on areas of very many points whose outlines all touch, which clipperBoolean cannot share among the cores.
// These work in upright strips. The area comes out the same, but with further points where the strips meet, so they are
// for what is worked on further and not for composing the outline of a sheet.

Polygons combineLargeAreas (ClipType, const Polygons& subject, const Polygons& clip, FillRule = FillRule::NonZero);
Polygons offsetLargeArea (const Polygons&, double distanceMM);

/** Several operations in a row, for which the strips are joined only once. The function is given parts of the areas, to
    be read by a boolean operation first; what it makes of a place must depend on nothing further away than the reach.
 */
Polygons computeInStrips (const std::vector<const Polygons*>& areas, double reachMM,
                          const std::function<Polygons (const std::vector<Polygons>&)>&);
