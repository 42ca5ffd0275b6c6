#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

/** How detailed a shape may be that is kept in the user's library. */
constexpr int mostShapePoints = 60000, mostShapeContours = 4096;

/** Counts the points and contours of outlines, with curves as fine as the whole drawing needs them.
    @returns false when cancelled */
bool countPathPoints (const std::vector<Path>&, int& points, int& contours, const CancelCallback& cancelled);
