#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"

/** Openings and slivers of a smaller mean width are left out of a sheet. */
constexpr double narrowestMM = 0.05;

/** The pieces of an area, the largest outer contour first. An island inside a hole is a piece of its own, and so is
   what hangs on the rest by a single point. */
std::vector<Polygons> splitIntoPieceTrees (const Polygons&);

/** The same for what a boolean operation has returned, without the polygons whose mean width is below the limit. */
std::vector<Polygons> sortIntoPieces (const Polygons&, double narrowestMM = 0);

/** A boolean operation whose result comes in pieces, without the polygons whose mean width is below the limit. Saves
   the pass that splitting the result would take. Throws std::runtime_error ("Unable to combine sheet paths."). */
std::vector<Polygons> combineIntoPieces (ClipType, const Polygons& subject, const Polygons& clip,
                                         double narrowestMM = 0);

/** The polygons of all pieces in one list. */
Polygons joinPieces (const std::vector<Polygons>&);
Polygons joinPieces (std::vector<Polygons>&&);

/** For every part of an area, the piece that it lies in; the number of pieces where that is none. */
std::vector<size_t> findPieces (const std::vector<Polygons>& parts, const std::vector<Polygons>& pieces);

/** The contours that lie in no other one. Throws std::runtime_error ("Unable to combine sheet paths."). */
Polygons outermostContours (const Polygons&, FillRule);

/** Takes the outlines of pieces apart where they cross, which the rounding of a boolean operation can make them do
   where they run close: a tiny square of material is set there. What only such a crossing held becomes a piece of its
   own. Crumbs of a mean width below the limit go. */
void separateOutlines (std::vector<Polygons>& pieces, double narrowestMM);
