#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

// Paths from outside whose lines cross very often. A boolean operation takes its time for every crossing and cannot be
// stopped, so these are united a few at a time.

bool isTangled (const Path&);

/** As unionPaths. What is too tangled even in steps ends with "Unable to combine sheet paths.". */
Path unionTangledPaths (const std::vector<Path>&, const CancelCallback&);
