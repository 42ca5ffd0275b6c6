#pragma once

#include "dormant/gpu/maths/Matrices.h"

namespace vecmath
{
/** The points with a x + b y + c z + d = 0. */
struct Plane
{
    float a = 0, b = 0, c = 0, d = 0;
};

enum class PlaneSide
{
    InFront,
    Behind,
    OnPlane // within 0.001
};

inline float planeDotVec4 (Plane p, Vec4 v) { return vec4Dot ({ p.a, p.b, p.c, p.d }, v); }
inline float planeDotPoint (Plane p, Vec3 v) { return planeDotVec4 (p, { v.x, v.y, v.z, 1 }); }
inline float planeDotDirection (Plane p, Vec3 v) { return vec3Dot ({ p.a, p.b, p.c }, v); }
Plane* planeFromPointNormal (Plane* out, Vec3 point, Vec3 normal);
Plane* planeFromPoints (Plane* out, Vec3 p1, Vec3 p2, Vec3 p3);
Plane* planeNormalize (Plane* out, Plane);
PlaneSide planeSideOf (Plane, Vec3 point);

/** Of the space that a projection shows: 0 to 5 are its left, right, bottom, top, near and far plane. */
Plane* mat4ExtractPlane (Plane* out, const Mat4&, int index);

/** The segment from start to start + dir. */
struct Ray2
{
    Vec2 start, dir;
};

inline Ray2* ray2Set (Ray2* out, float px, float py, float vx, float vy)
{
    return put (out, { { px, py }, { vx, vy } });
}
Vec2* lineNormal2 (Vec2 p1, Vec2 p2, Vec2* out);

/** Both segments reach mathEpsilon beyond their ends. */
bool ray2HitsSegment (const Ray2&, Vec2 p1, Vec2 p2, Vec2* point);

/** The hit that is nearest to the ray's start, and the normal of its edge unless that is null. */
bool ray2HitsTriangle (const Ray2&, Vec2 p1, Vec2 p2, Vec2 p3, Vec2* point, Vec2* normal);

struct Aabb
{
    Vec3 min, max;
};

inline Aabb* aabbAssign (Aabb* out, const Aabb& box) { return put (out, box); }
bool aabbContainsPoint (Vec3 point, const Aabb&); // its faces too
} // namespace vecmath
