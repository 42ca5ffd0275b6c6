#pragma once

#include "dormant/gpu/maths/Matrices.h"

namespace vecmath
{
/** The vector part first, the scalar w last. */
using Quaternion = Vec4;

inline Quaternion* quaternionIdentity (Quaternion* out) { return put (out, { 0, 0, 0, 1 }); }
inline bool quaternionIsIdentity (Quaternion q) { return q.x == 0 && q.y == 0 && q.z == 0 && q.w == 1; }
inline float quaternionDot (Quaternion a, Quaternion b) { return vec4Dot (a, b); }
inline float quaternionLength (Quaternion q) { return vec4Length (q); }
inline float quaternionLengthSq (Quaternion q) { return vec4LengthSq (q); }
inline Quaternion* quaternionAssign (Quaternion* out, Quaternion q) { return put (out, q); }
inline Quaternion* quaternionAdd (Quaternion* out, Quaternion a, Quaternion b) { return put (out, a + b); }
inline Quaternion* quaternionScale (Quaternion* out, Quaternion q, float s) { return put (out, q * s); }
inline Quaternion* quaternionNormalize (Quaternion* out, Quaternion q) { return vec4Normalize (out, q); }
inline Quaternion* quaternionConjugate (Quaternion* out, Quaternion q) { return put (out, { -q.x, -q.y, -q.z, q.w }); }

/** The conjugate at length 1, which is the inverse of a rotation; all zeros for a very short one. */
Quaternion* quaternionInverse (Quaternion* out, Quaternion);
Quaternion* quaternionMultiply (Quaternion* out, Quaternion a, Quaternion b);

/** Along the great circle, also where the other way round would be shorter. */
Quaternion* quaternionSlerp (Quaternion* out, Quaternion from, Quaternion to, float t);

Quaternion* quaternionFromAxisAngle (Quaternion* out, Vec3 unitAxis, float angle);
Quaternion* quaternionFromMat3 (Quaternion* out, const Mat3*); // null for null
Quaternion* quaternionFromYawPitchRoll (Quaternion* out, float yawDegrees, float pitchDegrees, float rollDegrees);

/** Opposite directions are turned about the fallback axis, or about any when that is zero. */
Quaternion* quaternionBetweenVectors (Quaternion* out, Vec3 from, Vec3 to, Vec3 fallbackAxis);

Vec3* quaternionRotateVec3 (Vec3* out, Quaternion, Vec3);
void quaternionToAxisAngle (Quaternion, Vec3* axis, float* angle);

Mat4* mat4FromQuaternion (Mat4* out, Quaternion);
Mat3* mat3FromQuaternion (Mat3* out, const Quaternion*); // the opposite rotation; null for null
void mat3ToAxisAngle (const Mat3&, Vec3* axis, float* angle);
void mat4ToAxisAngle (const Mat4&, Vec3* axis, float* angle);
} // namespace vecmath
