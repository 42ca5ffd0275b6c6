#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"

// Operations on areas of very many points whose outlines all touch, which clipperBoolean cannot share among the cores.
// These work in upright strips. The area comes out the same, but with further points where the strips meet, so they are
// for what is worked on further and not for the outline of a sheet.

Polygons combineLargeAreas (ClipType, const Polygons& subject, const Polygons& clip, FillRule = FillRule::NonZero);
Polygons offsetLargeArea (const Polygons&, double distanceMM);
