#pragma once

#include "engine/render/geometry/FourBoxes.h"

namespace KelvaneAssemblyRender
{
/** Four points or directions. */
struct FourVectors
{
    FourVectors() = default;
    FourVectors (Float4 xs, Float4 ys, Float4 zs)
        : x (xs)
        , y (ys)
        , z (zs)
    {
    }

    explicit FourVectors (const Vec3& v)
        : x (inAllLanes ((float) v.x))
        , y (inAllLanes ((float) v.y))
        , z (inAllLanes ((float) v.z))
    {
    }

    void set (int lane, const Vec3& v)
    {
        x[lane] = (float) v.x;
        y[lane] = (float) v.y;
        z[lane] = (float) v.z;
    }

    FourVectors operator- (const FourVectors& v) const { return { x - v.x, y - v.y, z - v.z }; }
    Float4 dot (const FourVectors& v) const { return x * v.x + y * v.y + z * v.z; }
    FourVectors cross (const FourVectors& v) const
    {
        return { y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x };
    }

    Float4 x {}, y {}, z {};
};

/** A ray as FourTriangles wants it. */
struct TriangleRay
{
    explicit TriangleRay (const Ray& ray)
        : origin (ray.origin)
        , direction (ray.direction)
        , reach ((float) sumOfSizes (ray.origin))
    {
    }

    FourVectors origin, direction;
    float reach;
};

/** Up to four neighbours in a mesh; sorts out those that a ray's line certainly passes by, as FourBoxes does. */
class FourTriangles
{
public:
    void add (const Vec3& vertex, const Vec3& firstEdge, const Vec3& secondEdge)
    {
        vertices.set (count, vertex);
        firstEdges.set (count, firstEdge);
        secondEdges.set (count, secondEdge);
        ++count;

        // Rounding loses in proportion to the coordinates and to the edges that they are multiplied with.
        const auto edges = sumOfSizes (firstEdge) + sumOfSizes (secondEdge);
        reach = jmax (reach, (float) (sumOfSizes (vertex) + edges));
        slackPerReach = jmax (slackPerReach, (float) (4 * floatSlack * edges));
    }

    /** A bit for each triangle that may be hit. */
    uint32 test (const TriangleRay& ray) const
    {
        const auto across = (ray.origin - vertices).cross (ray.direction);
        const auto determinant = firstEdges.dot (ray.direction.cross (secondEdges));
        const Float4 sign = determinant < 0 ? inAllLanes (-1) : inAllLanes (1);
        const auto u = across.dot (secondEdges) * sign, v = -across.dot (firstEdges) * sign;
        const auto slack = (ray.reach + reach) * slackPerReach;
        const Int4 inside = (u >= -slack) & (v >= -slack) & (u + v <= determinant * sign + slack);
        return mergeLanes (inside & laneBits) & ((1u << count) - 1);
    }

    int first = 0; // its index in the mesh

private:
    int count = 0;
    float reach = 0, slackPerReach = 0;
    FourVectors vertices, firstEdges, secondEdges;
};
}
