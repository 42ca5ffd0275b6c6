#pragma once

#include <cmath>

/** Single-precision maths for graphics. Vectors are columns and angles radians unless a name says otherwise. An
    operation that makes a vector, matrix, quaternion or plane writes it into its first argument, which may also be one
    of its inputs, and returns that; one that can fail returns null and leaves it as it was. Dividing by a length is
    not guarded. */
namespace vecmath
{
constexpr double mathEpsilon = 1.0 / 64;

inline float mathSquare (float x) { return x * x; }
inline float degreesToRadians (float degrees) { return degrees * 0.017453f; }
inline float radiansToDegrees (float radians) { return radians * 57.29578f; }
inline float mathMinFloat (float a, float b) { return a < b ? a : b; }
inline float mathMaxFloat (float a, float b) { return a > b ? a : b; }
inline bool almostEqual (float a, float b) { return a + mathEpsilon > b && b > a - mathEpsilon; }

template <class Value>
Value* put (Value* out, const Value& value)
{
    *out = value;
    return out;
}

struct Vec2
{
    float x = 0, y = 0;
};

inline Vec2 operator+ (Vec2 a, Vec2 b) { return { a.x + b.x, a.y + b.y }; }
inline Vec2 operator- (Vec2 a, Vec2 b) { return { a.x - b.x, a.y - b.y }; }
inline Vec2 operator* (Vec2 v, float s) { return { v.x * s, v.y * s }; }

inline float vec2Dot (Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
inline float vec2LengthSq (Vec2 v) { return vec2Dot (v, v); }
inline float vec2Length (Vec2 v) { return std::sqrt (vec2LengthSq (v)); }
inline bool vec2AreEqual (Vec2 a, Vec2 b) { return almostEqual (a.x, b.x) && almostEqual (a.y, b.y); }
inline Vec2* vec2Set (Vec2* out, float x, float y) { return put (out, { x, y }); }
inline Vec2* vec2Add (Vec2* out, Vec2 a, Vec2 b) { return put (out, a + b); }
inline Vec2* vec2Subtract (Vec2* out, Vec2 a, Vec2 b) { return put (out, a - b); }
inline Vec2* vec2Scale (Vec2* out, Vec2 v, float s) { return put (out, v * s); }
inline Vec2* vec2Normalize (Vec2* out, Vec2 v) { return put (out, v * (1 / vec2Length (v))); }

struct Vec3
{
    float x = 0, y = 0, z = 0;
};

inline Vec3 operator+ (Vec3 a, Vec3 b) { return { a.x + b.x, a.y + b.y, a.z + b.z }; }
inline Vec3 operator- (Vec3 a, Vec3 b) { return { a.x - b.x, a.y - b.y, a.z - b.z }; }
inline Vec3 operator* (Vec3 v, float s) { return { v.x * s, v.y * s, v.z * s }; }
inline Vec3 cross (Vec3 a, Vec3 b) { return { a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x }; }

inline float vec3Dot (Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline float vec3LengthSq (Vec3 v) { return vec3Dot (v, v); }
inline float vec3Length (Vec3 v) { return std::sqrt (vec3LengthSq (v)); }
inline Vec3 unit (Vec3 v) { return v * (1 / vec3Length (v)); }
inline bool vec3AreEqual (Vec3 a, Vec3 b)
{
    return vec2AreEqual ({ a.x, a.y }, { b.x, b.y }) && almostEqual (a.z, b.z);
}
inline Vec3* vec3Set (Vec3* out, float x, float y, float z) { return put (out, { x, y, z }); }
inline Vec3* vec3Zero (Vec3* out) { return put (out, {}); }
inline Vec3* vec3Assign (Vec3* out, Vec3 v) { return put (out, v); }
inline Vec3* vec3Add (Vec3* out, Vec3 a, Vec3 b) { return put (out, a + b); }
inline Vec3* vec3Subtract (Vec3* out, Vec3 a, Vec3 b) { return put (out, a - b); }
inline Vec3* vec3Scale (Vec3* out, Vec3 v, float s) { return put (out, v * s); }
inline Vec3* vec3Cross (Vec3* out, Vec3 a, Vec3 b) { return put (out, cross (a, b)); }
inline Vec3* vec3Normalize (Vec3* out, Vec3 v) { return put (out, unit (v)); }

struct Vec4
{
    Vec3 xyz() const { return { x, y, z }; }

    float x = 0, y = 0, z = 0, w = 0;
};

inline Vec4 operator+ (Vec4 a, Vec4 b) { return { a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w }; }
inline Vec4 operator* (Vec4 v, float s) { return { v.x * s, v.y * s, v.z * s, v.w * s }; }
inline Vec4 operator- (Vec4 a, Vec4 b) { return a + b * -1; }

inline float vec4Dot (Vec4 a, Vec4 b) { return vec3Dot (a.xyz(), b.xyz()) + a.w * b.w; }
inline float vec4LengthSq (Vec4 v) { return vec4Dot (v, v); }
inline float vec4Length (Vec4 v) { return std::sqrt (vec4LengthSq (v)); }
inline bool vec4AreEqual (Vec4 a, Vec4 b) { return vec3AreEqual (a.xyz(), b.xyz()) && almostEqual (a.w, b.w); }
inline Vec4* vec4Set (Vec4* out, float x, float y, float z, float w) { return put (out, { x, y, z, w }); }
inline Vec4* vec4Assign (Vec4* out, Vec4 v) { return put (out, v); }
inline Vec4* vec4Add (Vec4* out, Vec4 a, Vec4 b) { return put (out, a + b); }
inline Vec4* vec4Subtract (Vec4* out, Vec4 a, Vec4 b) { return put (out, a - b); }

/** Unlike the other two, this sets the length. */
inline Vec4* vec4Scale (Vec4* out, Vec4 v, float length) { return put (out, v * (length / vec4Length (v))); }
inline Vec4* vec4Normalize (Vec4* out, Vec4 v) { return vec4Scale (out, v, 1); }
} // namespace vecmath
