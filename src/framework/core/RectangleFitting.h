#pragma once

#include "framework/core/SxRect.h"

/** Replaces r by the largest rectangle of its proportions inside the box, centred, in the box's own coordinates.
   Extents are differences of the edges. A rectangle without width or height stays. */
void aspectFitRectangle (SxRect& r, const SxRect& box);

/** Replaces r by the smallest rectangle of its proportions that covers the box, centred on it. Edges are inclusive. */
void aspectCoverRectangle (SxRect& r, const SxRect& box);
