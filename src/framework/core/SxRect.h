#pragma once

#include "framework/core/SxPoint.h"

class SxSegment;

/** A rectangle whose edges belong to it: columns 0 to w - 1 give right = w - 1. It is unset, covering nothing, when it
    equals kUnsetRect or when all four edges are 0. */
struct SxRect
{
    constexpr SxRect() = default;
    constexpr SxRect (float l, float t, float r, float b)
        : left (l)
        , top (t)
        , right (r)
        , bottom (b)
    {
    }

    bool isUnset() const;

    /** Moves every edge into the other rectangle, so that one wholly outside collapses onto the nearest edge. An unset
        rectangle becomes a copy of the other one; only then the result is true. */
    bool clipTo (const SxRect& other);

    bool containsInclusive (const SxPoint&) const;

    /** Grows to cover the point; kUnsetRect becomes that point. */
    void expandToInclude (const SxPoint&);

    /** Finds where a segment crosses the border, trying top, right, bottom, left; leaves the point alone when it does
        not. */
    bool intersectSegment (const SxSegment&, SxPoint& crossing) const;

    bool operator== (const SxRect&) const;
    bool operator!= (const SxRect& other) const { return ! operator== (other); }

    float left = 0, top = 0, right = 0, bottom = 0;
};

constexpr SxRect kUnsetRect { 50000.0f, 50000.0f, -50000.0f, -50000.0f };
