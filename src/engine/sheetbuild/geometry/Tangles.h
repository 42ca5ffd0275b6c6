#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

// Paths from outside whose lines cross very often. A boolean operation takes its time for every crossing and cannot be
// stopped, so these are united a few at a time.

bool isTangled (const Path&);

/** The area of a solid stroke as many short overlapping ones. */
std::vector<Path> strokeInParts (const Path&, const PathStrokeType&, float accuracy);

/** As unionPaths. What is too tangled even in steps ends with "Unable to combine sheet paths.". */
Path unionTangledPaths (const std::vector<Path>&, const CancelCallback&);
