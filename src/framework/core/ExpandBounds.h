#pragma once

#include "framework/core/SxRect.h"

/** Grows the bounds to cover the other ones as well; kUnsetRect becomes a copy of them. */
inline void expandBounds (SxRect& bounds, const SxRect& other)
{
    if (bounds == kUnsetRect)
    {
        bounds = other;
        return;
    }

    bounds = { std::min (bounds.left, other.left), std::min (bounds.top, other.top),
               std::max (bounds.right, other.right), std::max (bounds.bottom, other.bottom) };
}

/** Moves every edge out, unless the bounds are unset. */
inline SxRect grownBounds (const SxRect& bounds, float margin)
{
    if (bounds.isUnset())
        return bounds;

    return { bounds.left - margin, bounds.top - margin, bounds.right + margin, bounds.bottom + margin };
}
