#pragma once

#include "framework/core/SxRgbaPixel.h"

// The arithmetic on bytes and single pixels that the filters share.

/** Without the fraction and limited to 0 .. 255; a NaN gives 0. */
template <class Number>
uint8 toByte (Number value)
{
    const Number positive = value > 0 ? value : 0;
    return (uint8) (int) (positive < 255 ? positive : 255);
}

/** Without the fraction and limited, so that two results can be added; a NaN gives 0. */
template <class Real>
int toInt (Real value)
{
    constexpr Real limit = 1.0e9;
    return value > -limit ? (int) (value < limit ? value : limit) : (value < 0 ? (int) -limit : 0);
}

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

/** a * b / 255, rounded, for values up to 255. */
inline int multiplyBytes (int a, int b)
{
    const int t = a * b + 128;
    return (t + (t >> 8)) >> 8;
}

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
inline uint8 greyOf (SxRgbaPixel p) { return (uint8) (colourSum (p) / 3); }
inline SxRgbaPixel greyPixel (uint8 alpha, uint8 grey) { return { alpha, grey, grey, grey }; }
inline SxRgbaPixel withAlpha (SxRgbaPixel p, int alpha) { return { (uint8) alpha, p.red, p.green, p.blue }; }

/** The first pixel with each colour replaced by function (that colour of all the pixels), through toByte. */
template <class Function, class... Others>
SxRgbaPixel mapColours (Function&& function, SxRgbaPixel p, Others... others)
{
    return { p.alpha, toByte (function (p.red, others.red...)), toByte (function (p.green, others.green...)),
             toByte (function (p.blue, others.blue...)) };
}

/** The same for alpha too. */
template <class Function, class... Others>
SxRgbaPixel mapChannels (Function&& function, SxRgbaPixel p, Others... others)
{
    return withAlpha (mapColours (function, p, others...), toByte (function (p.alpha, others.alpha...)));
}

// A pixel's colours, or a mask's byte, through a table.
inline SxRgbaPixel lookUp (const ByteTable& table, SxRgbaPixel p)
{
    return { p.alpha, table[p.red], table[p.green], table[p.blue] };
}
inline uint8 lookUp (const ByteTable& table, uint8 value) { return table[value]; }

// The two finishes of a blend.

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

/** A colour laid over a pixel, with the given alpha in place of its own. */
inline SxRgbaPixel laidOver (SxRgbaPixel below, SxRgbaPixel colour, int alpha)
{
    const int rest = multiplyBytes (255 - alpha, below.alpha), sum = alpha + rest;
    const float inverse = 1.0f / (float) jmax (sum, 1);

    // Where one of the two is all there is, half a level keeps the cutting from taking a whole one.
    const float guard = alpha == 0 || alpha == 255 ? 0.5f : 0.0f;
    const float belowWeight = (float) (sum == 0 ? 1 : rest), weight = (float) alpha;
    const auto mix = [=] (int b, int c)
    { return (uint8) (int) (((float) b * belowWeight + (float) c * weight) * inverse + guard); };

    return { (uint8) sum, mix (below.red, colour.red), mix (below.green, colour.green), mix (below.blue, colour.blue) };
}
