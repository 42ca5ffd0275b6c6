#include "dormant/shading/relief/HeightPlanes.h"

#include "dormant/effects/support/Bytes.h"

SxPoint& findFloatPlaneRange (const SxFloatPlane& plane, SxPoint& range) { return range = rangeOf (plane); }

SxPoint rangeOf (const SxFloatPlane& plane)
{
    float lowest = 65535, highest = -65535;

    for (size_t i = 0; i < plane.getNumPixels(); ++i)
    {
        lowest = std::min (lowest, plane.pixels[i]);
        highest = std::max (highest, plane.pixels[i]);
    }

    return { lowest, highest };
}

void displaceByHeightAround (float& x, float& y, const float centre[2], const SxFloatPlane& plane, float strength)
{
    if (plane.getNumPixels() == 0)
        return;

    const float height =
        plane.getRowPointer (jlimit (0, plane.height - 1, toInt (y)))[jlimit (0, plane.width - 1, toInt (x))];

    const auto pulled = [&] (float position, float middle, float size)
    {
        const float moved = position - (position - middle) / (size * 0.5f) * height * 2.75f * strength;
        return moved >= size ? size - 1 : std::max (0.0f, moved);
    };

    x = pulled (x, centre[0], (float) plane.width);
    y = pulled (y, centre[1], (float) plane.height);
}

void displaceByHeight (float& x, float& y, const SxFloatPlane& plane, float strength)
{
    const float centre[] = { (float) plane.width * 0.5f, (float) plane.height * 0.5f };
    displaceByHeightAround (x, y, centre, plane, strength);
}
