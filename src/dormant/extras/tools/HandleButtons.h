#pragma once

#include "framework/core/SxRect.h"

// The small buttons that float around a handle of a canvas tool. Everything is in pixels of the view.

namespace HandleButtons
{
// From the handle to the middle of a button
constexpr SxPoint above { 0, -28 }, left { -25, -12 }, right { 25, -12 };

inline SxRect rectAt (const SxPoint& handle, const SxPoint& place)
{
    const float x = handle.x + place.x, y = handle.y + place.y;
    return { x - 11, y - 11, x + 10, y + 10 };
}

void draw (Graphics&, const String& pictureName, const SxRect&);
}
