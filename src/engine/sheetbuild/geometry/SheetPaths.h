#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

/** What the rest of the program does with sheet outlines. Paths are in sheet millimetres; each is read with its own
    winding rule. A combination that fails throws std::runtime_error with a sentence for the user. */

/** The filled area in square millimetres. */
double sheetPathsArea (const Path&);

/** All paths as one area. Throws Cancelled when told to stop. */
Path unionPaths (const std::vector<Path>&, const CancelCallback& = {});

Path subtractPaths (const Path& from, const Path& what);
Path intersectPaths (const Path&, const Path&);

/** Whether both cover the same area, but for hairlines. */
bool isSameArea (const Path&, const Path&);

/** Only the outermost contours: every hole, and everything inside a hole, is filled. */
Path fillPathHoles (const Path&);

/** Drops the sub-paths whose mean width is below the limit; returns the same curves when there are none. */
Path removeNarrowPaths (const Path&, double limitMM);

/** Leaves out points that stray less than the tolerance. A path with curves is returned as it is. */
Path simplifyPolygonPath (const Path&, double toleranceMM);

/** The outline moved outwards, or inwards by a negative distance. */
Path offsetPath (const Path&, double distanceMM);

int countPathPieces (const Path&);

/** The connected pieces with their holes, the largest first. */
std::vector<Path> splitPathIntoPieces (const Path&);
