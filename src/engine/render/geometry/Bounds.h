#pragma once

#include "engine/render/basics/Vec3.h"

namespace KelvaneAssemblyRender
{
/** The stretch of a ray inside a box. */
struct Passage
{
    double entry = 0, exit = 0;
    int face = -1; // the axis of the face that it comes in by; -1 when it starts inside
};

/** A box along the axes; empty at first. */
struct Bounds
{
    void add (const Vec3& p)
    {
        min = { jmin (min.x, p.x), jmin (min.y, p.y), jmin (min.z, p.z) };
        max = { jmax (max.x, p.x), jmax (max.y, p.y), jmax (max.z, p.z) };
    }

    Vec3 getSize() const { return max - min; }
    Bounds expanded (double by) const { return { min - Vec3 { by, by, by }, max + Vec3 { by, by, by } }; }

    std::array<Vec3, 8> getCorners() const
    {
        std::array<Vec3, 8> corners;

        for (size_t i = 0; i < corners.size(); ++i)
            corners[i] = { (i & 1 ? max : min).x, (i & 2 ? max : min).y, (i & 4 ? max : min).z };

        return corners;
    }

    /** Whether the ray meets the box within the distance, and where. */
    bool clip (const Ray& ray, double tMax, Passage& passage) const
    {
        passage = { 0, tMax, -1 };

        const auto clipAxis = [&] (int axis, double origin, double direction, double low, double high)
        {
            if (std::abs (direction) < 1e-12)
                return origin >= low && origin <= high;

            const auto toLow = (low - origin) / direction, toHigh = (high - origin) / direction;
            const auto entry = std::min (toLow, toHigh);
            passage.face = entry > passage.entry ? axis : passage.face;
            passage.entry = std::max (passage.entry, entry);
            passage.exit = std::min (passage.exit, std::max (toLow, toHigh));
            return true;
        };

        return clipAxis (0, ray.origin.x, ray.direction.x, min.x, max.x)
               && clipAxis (1, ray.origin.y, ray.direction.y, min.y, max.y)
               && clipAxis (2, ray.origin.z, ray.direction.z, min.z, max.z) && passage.entry <= passage.exit;
    }

    Vec3 min { farAway, farAway, farAway }, max { -farAway, -farAway, -farAway };
};
}
