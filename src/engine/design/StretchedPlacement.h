#pragma once

#include "framework/core/SxPlacement.h"

/** How much a box turned by that angle grows along its own sides when the plane under it is stretched. */
inline Point<float> stretchAlongSides (Point<float> scale, double orientation)
{
    const double c = std::cos (orientation), s = std::sin (orientation);
    return { std::copysign ((float) std::hypot (scale.x * c, scale.y * s), scale.x),
             std::copysign ((float) std::hypot (scale.x * s, scale.y * c), scale.y) };
}

/** Stretches the plane about a pivot, then shifts it; the placement on it stays a rectangle at its angle. */
inline void stretchPlacement (SxPlacement& placement, Point<float> scale, Point<float> pivot, Point<float> offset)
{
    const auto growth = stretchAlongSides (scale, placement.orientation);
    placement.center = { (placement.center.x - pivot.x) * scale.x + pivot.x + offset.x,
                         (placement.center.y - pivot.y) * scale.y + pivot.y + offset.y };
    placement.scale = { placement.scale.x * growth.x, placement.scale.y * growth.y };
    placement.updateCorners();
}
