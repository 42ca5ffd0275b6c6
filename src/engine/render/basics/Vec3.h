#pragma once

#include "framework/core/toolkit.h"

namespace KelvaneAssemblyRender
{
constexpr double pi = MathConstants<double>::pi;
constexpr double twoPi = MathConstants<double>::twoPi;

/** Farther than anything in a scene. */
constexpr double farAway = 1e30;

/** A point or a direction. */
struct Vec3
{
    double x = 0, y = 0, z = 0;

    double operator[] (int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    Vec3 operator-() const { return { -x, -y, -z }; }
    Vec3 operator+ (const Vec3& v) const { return { x + v.x, y + v.y, z + v.z }; }
    Vec3 operator- (const Vec3& v) const { return { x - v.x, y - v.y, z - v.z }; }
    Vec3 operator* (double f) const { return { x * f, y * f, z * f }; }
    Vec3 operator/ (double f) const { return { x / f, y / f, z / f }; }
};

inline double dot (const Vec3& a, const Vec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline double length (const Vec3& v) { return std::sqrt (dot (v, v)); }

inline Vec3 cross (const Vec3& a, const Vec3& b)
{
    return { a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x };
}

/** The direction of a vector; +z when it has none. */
inline Vec3 safeNormalize (const Vec3& v)
{
    const auto size = length (v);
    return size > 1e-12 ? v / size : Vec3 { 0, 0, 1 };
}

/** Two unit vectors at right angles to one another and to a third. */
struct Tangents
{
    Vec3 u, v;
};

inline Tangents orthonormalBasis (const Vec3& normal)
{
    const auto u = safeNormalize (cross (std::abs (normal.z) < 0.9 ? Vec3 { 0, 0, 1 } : Vec3 { 1, 0, 0 }, normal));
    return { u, cross (normal, u) };
}

/** The direction is a unit vector, so that distances along a ray are millimetres. */
struct Ray
{
    Vec3 origin, direction;

    Vec3 at (double t) const { return origin + direction * t; }
};

/** Light, or the share of it that a surface gives back. Linear. */
struct Rgb
{
    double r = 0, g = 0, b = 0;

    Rgb operator+ (const Rgb& c) const { return { r + c.r, g + c.g, b + c.b }; }
    Rgb operator- (const Rgb& c) const { return { r - c.r, g - c.g, b - c.b }; }
    Rgb operator* (const Rgb& c) const { return { r * c.r, g * c.g, b * c.b }; }
    Rgb operator* (double f) const { return { r * f, g * f, b * f }; }
    Rgb operator/ (double f) const { return { r / f, g / f, b / f }; }
    Rgb& operator+= (const Rgb& c) { return *this = *this + c; }

    bool isLit() const { return r + g + b > 0; }
};

/** The same in single precision, where there are many. */
struct StoredRgb
{
    StoredRgb() = default;

    StoredRgb (const Rgb& c)
        : r ((float) c.r)
        , g ((float) c.g)
        , b ((float) c.b)
    {
    }

    Rgb get() const { return { r, g, b }; }

    float r = 0, g = 0, b = 0;
};

template <typename Value>
Value lerp (const Value& from, const Value& to, double share)
{
    return from + (to - from) * share;
}

template <typename Value>
Value bilinear (const Value& topLeft, const Value& topRight, const Value& bottomLeft, const Value& bottomRight,
                double across, double down)
{
    return lerp (lerp (topLeft, topRight, across), lerp (bottomLeft, bottomRight, across), down);
}

inline double clamp01 (double value) { return std::min (std::max (value, 0.0), 1.0); }
inline double smoothStep (double t) { return t * t * (3 - 2 * t); }

/** Quicker than std::floor, which is a call into the library on the oldest processors that we build for. */
inline int64 floorToInt (double value)
{
    const auto truncated = (int64) value;
    return truncated - (value < (double) truncated);
}

inline double frac (double value) { return value - (double) floorToInt (value); }

/** Quicker than std::pow. */
inline double wholePower (double base, int exponent)
{
    double result = 1;

    for (; exponent > 0; exponent /= 2, base *= base)
        if (exponent % 2 != 0)
            result *= base;

    return result;
}

/** 1 at a line and falling to either side of it: exp (-distance² / width²). */
inline double bell (double distance, double widthSquared)
{
    const auto exponent = distance * distance / widthSquared;
    return exponent < 40 ? std::exp (-exponent) : 0.0; // beyond that, 1 minus it is 1
}
}
