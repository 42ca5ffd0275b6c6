#pragma once

#include "engine/render/basics/Vec3.h"

// Every random number of the renderer is a hash of indices or of a seed, so that no picture depends on the order in
// which threads get to its pixels.

namespace KelvaneAssemblyRender
{
/** Odd factors that spread neighbouring indices over all 32 bits. */
constexpr uint32 goldenStep = 0x9e3779b1, saltStep = 0x85ebca77;

inline uint32 hashMix (uint32 h)
{
    h = (h ^ (h >> 15)) * 0x2c1b3c6d;
    h = (h ^ (h >> 12)) * 0x297a2d39;
    return h ^ (h >> 15);
}

/** A finished hash as a number from 0 to below 1. */
inline double toUnit (uint32 hash) { return (hash >> 8) / 16777216.0; }

inline double hashUnit (uint32 h) { return toUnit (hashMix (h)); }

/** Each salt draws another number from the same seed. */
inline double saltedUnit (uint32 seed, uint32 salt) { return hashUnit ((seed * goldenStep) ^ salt); }

inline uint32 rowSalt (uint32 row) { return 0x165667b1 + row * saltStep; }

/** The salts for a series of numbers. */
inline uint32 seriesSalt (uint32 index) { return 0x9c423228 + index * saltStep; }

inline uint32 cellHash (uint32 x, uint32 y) { return hashMix (rowSalt (y) ^ (x * goldenStep)); }

inline uint32 ditherHash (uint32 x, uint32 y)
{
    return hashMix ((0x222dfc9f - y * 0x62650bad) ^ (0x9e3779b1 - x * 0x255992ed));
}

/** The bits of the index mirrored at the binary point: 0, 1/2, 1/4, 3/4 and so on. */
inline double radicalInverse (uint32 i)
{
    i = ByteOrder::swap (i);
    i = ((i & 0x0f0f0f0f) << 4) | ((i >> 4) & 0x0f0f0f0f);
    i = ((i & 0x33333333) << 2) | ((i >> 2) & 0x33333333);
    i = ((i & 0x55555555) << 1) | ((i >> 1) & 0x55555555);
    return i / 4294967296.0;
}

/** Smooth noise from 0 to below 1, with a new value at every whole x and y. */
inline double valueNoise (double x, double y)
{
    const auto left = floorToInt (x), top = floorToInt (y);
    const auto at = [=] (int i, int j) { return toUnit (cellHash ((uint32) (left + i), (uint32) (top + j))); };
    return bilinear (at (0, 0), at (1, 0), at (0, 1), at (1, 1), smoothStep (x - (double) left),
                     smoothStep (y - (double) top));
}
}
