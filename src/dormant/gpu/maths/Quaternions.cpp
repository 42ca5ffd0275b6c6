#include "dormant/gpu/maths/Quaternions.h"

#include <algorithm>

namespace vecmath
{
namespace
{
constexpr float nearlyParallel = 0.999999f, halfTurn = 2 * 1.570796f;

Quaternion join (Vec3 vector, float scalar) { return { vector.x, vector.y, vector.z, scalar }; }

Mat3 toRotation (Quaternion q)
{
    const auto [x, y, z, w] = q;

    return { 1 - 2 * (y * y + z * z), 2 * (x * y + w * z),     2 * (x * z - w * y), //
             2 * (x * y - w * z),     1 - 2 * (x * x + z * z), 2 * (y * z + w * x), //
             2 * (x * z + w * y),     2 * (y * z - w * x),     1 - 2 * (x * x + y * y) };
}
} // namespace

Quaternion* quaternionInverse (Quaternion* out, Quaternion q)
{
    return quaternionLength (q) <= mathEpsilon ? put (out, {})
                                               : quaternionNormalize (out, *quaternionConjugate (&q, q));
}

Quaternion* quaternionMultiply (Quaternion* out, Quaternion a, Quaternion b)
{
    return put (
        out, join (b.xyz() * a.w + a.xyz() * b.w + cross (a.xyz(), b.xyz()), a.w * b.w - vec3Dot (a.xyz(), b.xyz())));
}

Quaternion* quaternionSlerp (Quaternion* out, Quaternion from, Quaternion to, float t)
{
    const auto cosine = quaternionDot (from, to);

    if (vec4LengthSq (to - from) == 0 || cosine < -nearlyParallel)
        return put (out, from);

    if (cosine > nearlyParallel)
        return quaternionNormalize (out, from * (1 - t) + to * t);

    const auto angle = std::acos (cosine), sine = std::sqrt (1 - cosine * cosine);
    return put (out, from * (std::sin ((1 - t) * angle) / sine) + to * (std::sin (t * angle) / sine));
}

Quaternion* quaternionFromAxisAngle (Quaternion* out, Vec3 axis, float angle)
{
    return put (out, join (axis * std::sin (angle * 0.5f), std::cos (angle * 0.5f)));
}

Quaternion* quaternionFromMat3 (Quaternion* out, const Mat3* matrix)
{
    if (matrix == nullptr)
        return nullptr;

    // Four times the products of two components; the row of a large one is divided by four times that one.
    const auto& m = *matrix;
    const auto xy = m[1] + m[3], xz = m[2] + m[6], yz = m[5] + m[7];
    const auto xw = m[5] - m[7], yw = m[6] - m[2], zw = m[1] - m[3];
    const auto xx = 1 + m[0] - m[4] - m[8], yy = 1 + m[4] - m[0] - m[8];
    const auto zz = 1 + m[8] - m[0] - m[4], ww = 1 + m[0] + m[4] + m[8];
    const auto divided = [out] (Quaternion row, float square) { return put (out, row * (0.5f / std::sqrt (square))); };

    if (ww > mathEpsilon)
        return divided ({ xw, yw, zw, ww }, ww);

    if (m[0] > m[4] && m[0] > m[8])
        return divided ({ xx, xy, xz, xw }, xx);

    return m[4] > m[8] ? divided ({ xy, yy, yz, yw }, yy) : divided ({ xz, yz, zz, zw }, zz);
}

Quaternion* quaternionFromYawPitchRoll (Quaternion* out, float yaw, float pitch, float roll)
{
    Quaternion aboutX, aboutY, aboutZ;
    quaternionFromAxisAngle (&aboutX, { 1, 0, 0 }, degreesToRadians (pitch));
    quaternionFromAxisAngle (&aboutY, { 0, 1, 0 }, degreesToRadians (yaw));
    quaternionFromAxisAngle (&aboutZ, { 0, 0, 1 }, degreesToRadians (roll));
    quaternionMultiply (out, aboutZ, *quaternionMultiply (out, aboutY, aboutX));
    return quaternionNormalize (out, *out);
}

Quaternion* quaternionBetweenVectors (Quaternion* out, Vec3 from, Vec3 to, Vec3 fallbackAxis)
{
    const auto cosine = vec3Dot (unit (from), unit (to));

    if (cosine >= 1)
        return quaternionIdentity (out);

    if (cosine >= -nearlyParallel)
        return quaternionNormalize (out, join (cross (unit (from), unit (to)), 1 + cosine));

    if (vec3LengthSq (fallbackAxis) >= mathEpsilon)
        return quaternionFromAxisAngle (out, fallbackAxis, halfTurn);

    const auto axis = cross ({ 1, 0, 0 }, from);
    return quaternionFromAxisAngle (out, unit (vec3LengthSq (axis) < mathEpsilon ? cross ({ 0, 1, 0 }, from) : axis),
                                    halfTurn);
}

Vec3* quaternionRotateVec3 (Vec3* out, Quaternion q, Vec3 v)
{
    const auto across = cross (q.xyz(), v);
    return put (out, v + across * (2 * q.w) + cross (q.xyz(), across) * 2);
}

void quaternionToAxisAngle (Quaternion q, Vec3* axis, float* angle)
{
    const auto length = vec3Length (q.xyz());
    const bool hasAxis = ! almostEqual (length, 0) && ! almostEqual (length, 2 * halfTurn);
    *axis = hasAxis ? unit (q.xyz()) : Vec3 { 0, 0, 1 };
    *angle = hasAxis ? 2 * std::acos (std::clamp (q.w, -1.0f, 1.0f)) : 0;
}

Mat4* mat4FromQuaternion (Mat4* out, Quaternion q) { return mat4FromRotationTranslation (out, toRotation (q), {}); }

Mat3* mat3FromQuaternion (Mat3* out, const Quaternion* q)
{
    return out == nullptr || q == nullptr ? nullptr : mat3Transpose (out, toRotation (*q));
}

void mat3ToAxisAngle (const Mat3& m, Vec3* axis, float* angle)
{
    Quaternion q;
    quaternionToAxisAngle (*quaternionFromMat3 (&q, &m), axis, angle);
}

void mat4ToAxisAngle (const Mat4& m, Vec3* axis, float* angle)
{
    Mat3 rotation;
    mat3ToAxisAngle (*mat4ExtractRotation (&rotation, m), axis, angle);
}
} // namespace vecmath
