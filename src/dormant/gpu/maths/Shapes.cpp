#include "dormant/gpu/maths/Shapes.h"

namespace vecmath
{
namespace
{
bool isBetween (float value, float a, float b)
{
    return value >= mathMinFloat (a, b) - mathEpsilon && value <= mathMaxFloat (a, b) + mathEpsilon;
}

bool isInBox (Vec2 point, Vec2 a, Vec2 b) { return isBetween (point.x, a.x, b.x) && isBetween (point.y, a.y, b.y); }
} // namespace

Plane* planeFromPointNormal (Plane* out, Vec3 point, Vec3 normal)
{
    return put (out, { normal.x, normal.y, normal.z, -vec3Dot (normal, point) });
}

Plane* planeFromPoints (Plane* out, Vec3 p1, Vec3 p2, Vec3 p3)
{
    return planeFromPointNormal (out, p1, unit (cross (p2 - p1, p3 - p1)));
}

Plane* planeNormalize (Plane* out, Plane p)
{
    const auto length = vec3Length ({ p.a, p.b, p.c });
    return put (out, { p.a / length, p.b / length, p.c / length, p.d / length });
}

PlaneSide planeSideOf (Plane plane, Vec3 point)
{
    const double distance = planeDotPoint (plane, point);
    return distance > 0.001 ? PlaneSide::InFront : distance < -0.001 ? PlaneSide::Behind : PlaneSide::OnPlane;
}

Plane* mat4ExtractPlane (Plane* out, const Mat4& m, int index)
{
    const auto getRow = [&m] (int r) { return Vec4 { m[r], m[4 + r], m[8 + r], m[12 + r] }; };

    if (index >= 0 && index < 6)
    {
        const auto sum = getRow (3) + getRow (index / 2) * (index % 2 == 0 ? 1 : -1);
        *out = { sum.x, sum.y, sum.z, sum.w };
    }

    return planeNormalize (out, *out);
}

Vec2* lineNormal2 (Vec2 p1, Vec2 p2, Vec2* out) { return vec2Normalize (out, { p1.y - p2.y, p2.x - p1.x }); }

bool ray2HitsSegment (const Ray2& ray, Vec2 p1, Vec2 p2, Vec2* point)
{
    const auto edge = p2 - p1, fromEdge = ray.start - p1;
    const auto divisor = edge.y * ray.dir.x - edge.x * ray.dir.y;

    if (almostEqual (divisor, 0))
        return false;

    const auto hit = ray.start + ray.dir * ((edge.x * fromEdge.y - edge.y * fromEdge.x) / divisor);

    if (! isInBox (hit, p1, p2) || ! isInBox (hit, ray.start, ray.start + ray.dir))
        return false;

    *point = hit;
    return true;
}

bool ray2HitsTriangle (const Ray2& ray, Vec2 p1, Vec2 p2, Vec2 p3, Vec2* point, Vec2* normal)
{
    float nearest = INFINITY;

    for (auto [from, to] : { std::pair (p1, p2), std::pair (p2, p3), std::pair (p3, p1) })
    {
        if (Vec2 hit; ray2HitsSegment (ray, from, to, &hit) && vec2Length (hit - ray.start) < nearest)
        {
            nearest = vec2Length (hit - ray.start);
            *point = hit;

            if (normal != nullptr)
                lineNormal2 (from, to, normal);
        }
    }

    return std::isfinite (nearest);
}

bool aabbContainsPoint (Vec3 p, const Aabb& box)
{
    return p.x >= box.min.x && p.x <= box.max.x && p.y >= box.min.y && p.y <= box.max.y && p.z >= box.min.z
           && p.z <= box.max.z;
}
} // namespace vecmath
