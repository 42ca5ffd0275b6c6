#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

#include <optional>

// Paths from outside whose lines cross very often. A boolean operation takes its time for every crossing and cannot be
// stopped, so these are united a few at a time.

/** The filled area; nothing when the lines cross too often for one step. */
std::optional<Path> untangled (const Path&);

/** As unionPaths. What is too tangled even in steps ends with "Unable to combine sheet paths.". */
Path unionTangledPaths (const std::vector<Path>&, const CancelCallback&);
