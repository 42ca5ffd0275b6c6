#pragma once

#include "framework/image/PixelArithmetic.h"

// The arithmetic on bytes and single pixels that the filters share.

/** The low 8 bits of the whole part: for values that wrap around. */
template <class Real>
uint8 lowByte (Real value)
{
    return (uint8) toInt (value);
}

/** Limited to 0 .. 1; a NaN gives 0. */
inline float toUnit (float value) { return value > 0 ? (value < 1 ? value : 1) : 0; }

template <class Number>
constexpr Number squared (Number value)
{
    return value * value;
}

inline float smoothStep (float t) { return t * t * (3 - 2 * t); }

/** The share t of the way from one byte to the other. Equal ones stay, so that rounding cannot make opaque pixels less
 * so. */
inline uint8 mixBytes (int from, int to, float t)
{
    const float mixed = (float) from * (1 - t) + (float) to * t;
    return toByte (from == to ? (float) from : mixed);
}

/** The same, rounded, with the share in 256ths. */
inline uint8 mixBytesFixed (int from, int to, int share)
{
    return (uint8) ((from * (256 - share) + to * share + 127) >> 8);
}

using ByteTable = std::array<uint8, 256>;

/** The results of valueAt (0) .. valueAt (255), through toByte. */
template <class Function>
ByteTable makeByteTable (Function&& valueAt)
{
    ByteTable table;

    for (int i = 0; i < 256; ++i)
        table[(size_t) i] = toByte (valueAt (i));

    return table;
}

inline int colourSum (SxRgbaPixel p) { return p.red + p.green + p.blue; }
inline uint8 greyOf (SxRgbaPixel p) { return (uint8) ((uint16) colourSum (p) / 3); }
inline SxRgbaPixel greyPixel (uint8 alpha, uint8 grey) { return { alpha, grey, grey, grey }; }

// A pixel's colours, or a mask's byte, through a table.
inline SxRgbaPixel lookUp (const ByteTable& table, SxRgbaPixel p)
{
    return { p.alpha, table[p.red], table[p.green], table[p.blue] };
}
inline uint8 lookUp (const ByteTable& table, uint8 value) { return table[value]; }

/** All four bytes the share t of the way from one pixel to the other. */
inline SxRgbaPixel mixPixels (SxRgbaPixel from, SxRgbaPixel to, float t)
{
    return mapChannels ([t] (int a, int b) { return mixBytes (a, b, t); }, from, to);
}

/** The same but for the alpha, which stays the first pixel's. */
inline SxRgbaPixel mixColours (SxRgbaPixel from, SxRgbaPixel to, float t)
{
    return withAlpha (mixPixels (from, to, t), from.alpha);
}
