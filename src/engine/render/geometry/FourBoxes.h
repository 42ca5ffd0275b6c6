#pragma once

#include "engine/render/geometry/Bounds.h"

// Sorting out what a ray cannot hit, four boxes at a time in single precision. Every rounding errs towards "may hit",
// and an exact test follows, so none of this shows in a picture.

namespace KelvaneAssemblyRender
{
using Float4 = float __attribute__ ((vector_size (16)));
using Int4 = int32 __attribute__ ((vector_size (16)));

constexpr Int4 laneBits { 1, 2, 4, 8 };

inline Float4 inAllLanes (float value) { return Float4 { value, value, value, value }; }
inline double sumOfSizes (const Vec3& v) { return std::abs (v.x) + std::abs (v.y) + std::abs (v.z); }

/** Several times what single precision loses, as a share of a coordinate. */
constexpr double floatSlack = 1e-6;

/** A distance along a ray that is not shorter for being a float. */
inline float toFloatLimit (double t) { return (float) (t * (1 + floatSlack)); }

/** A ray as FourBoxes wants it. */
struct BoxRay
{
    explicit BoxRay (const Ray& ray)
    {
        const auto& o = ray.origin;
        const auto slack = (float) (sumOfSizes (o) * floatSlack);
        const Float4 origin { (float) o.x, (float) o.y, (float) o.z, 0 };
        const Float4 direction { (float) ray.direction.x, (float) ray.direction.y, (float) ray.direction.z, 1 };
        const Int4 backwards = direction < 0;
        const Float4 size = backwards ? -direction : direction;
        const Float4 inverseSize = 1 / (size > 1e-12f ? size : 1e-12f);
        const Float4 inverses = backwards ? -inverseSize : inverseSize;
        const Float4 ahead = origin + (backwards ? -slack : slack), behind = origin - (backwards ? -slack : slack);

        for (int axis = 0; axis < 3; ++axis)
        {
            nearSide[axis] = 2 * axis - backwards[axis];
            inverse[axis] = inAllLanes (inverses[axis]);
            nearOrigin[axis] = inAllLanes (ahead[axis]);
            farOrigin[axis] = inAllLanes (behind[axis]);
        }
    }

    Float4 inverse[3], nearOrigin[3], farOrigin[3];
    int nearSide[3];
};

class FourBoxes
{
public:
    FourBoxes()
    {
        for (int lane = 0; lane < 4; ++lane)
            set (lane, {});
    }

    void set (int lane, const Bounds& box)
    {
        for (int axis = 0; axis < 3; ++axis)
        {
            const auto slack = 1e-4 + (std::abs (box.min[axis]) + std::abs (box.max[axis])) * floatSlack;
            sides[2 * axis][lane] = (float) (box.min[axis] - slack);
            sides[2 * axis + 1][lane] = (float) (box.max[axis] + slack);
        }
    }

    /** All bits are set for each box that the ray may meet within the limit; it does so at its entry or later. */
    Int4 test (const BoxRay& ray, float limit, Float4& entries) const
    {
        Float4 entry {}, exit = inAllLanes (limit);

        for (int axis = 0; axis < 3; ++axis)
        {
            const auto in = (sides[ray.nearSide[axis]] - ray.nearOrigin[axis]) * ray.inverse[axis];
            const auto out = (sides[ray.nearSide[axis] ^ 1] - ray.farOrigin[axis]) * ray.inverse[axis];
            entry = in > entry ? in : entry;
            exit = out < exit ? out : exit;
        }

        entries = entry;
        return entry <= exit;
    }

private:
    Float4 sides[6]; // least x, greatest x, least y and so on
};

/** The bits of all four lanes in one number. */
inline uint32 mergeLanes (Int4 bits)
{
    bits |= __builtin_shufflevector (bits, bits, 2, 3, 0, 1);
    bits |= __builtin_shufflevector (bits, bits, 1, 0, 3, 2);
    return (uint32) bits[0];
}

/** Of several vectors in a row. */
inline float getLane (const Float4* vectors, int lane)
{
    return readUnaligned<float> (reinterpret_cast<const char*> (vectors) + sizeof (float) * (size_t) lane);
}

inline int lowestBit (uint32 bits) { return __builtin_ctz (bits); }
}
