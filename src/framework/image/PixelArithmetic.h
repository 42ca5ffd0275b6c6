#pragma once

#include "framework/core/SxRgbaPixel.h"

// The arithmetic on bytes and single pixels that the blends share, without branches so that it becomes vector code.

// From here on a product is rounded before it is added, also where the processor could do both in one step: results
// that are cut to whole levels would else differ from machine to machine.
#pragma clang fp contract(off)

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

/** n / 255 for 0 to 65535. In 16 bits twice as many values share a register. */
inline uint16 over255 (int n) { return (uint16) ((uint16) n / 255); }

/** a * b / 255, rounded, for values up to 255. */
inline int multiplyBytes (int a, int b) { return (a * b + 128) * 257 >> 16; }

/** The share, in 255ths, of the way from one byte to the other. */
inline uint8 mixByByte (uint8 from, uint8 to, uint8 share)
{
    return (uint8) over255 (from * (255 - share) + to * share);
}

inline SxRgbaPixel withAlpha (SxRgbaPixel p, int alpha) { return { (uint8) alpha, p.red, p.green, p.blue }; }

/** The first pixel with each colour replaced by function (that colour of all the pixels), through toByte. */
template <class Function, class... Others>
[[gnu::always_inline]] inline SxRgbaPixel mapColours (Function&& function, SxRgbaPixel p, Others... others)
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

/** Between whole words, which takes no branch. */
inline SxRgbaPixel choose (bool first, SxRgbaPixel a, SxRgbaPixel b)
{
    return SxRgbaPixel (first ? a.getPacked() : b.getPacked());
}

inline SxRgbaPixel mixByByte (SxRgbaPixel from, SxRgbaPixel to, uint8 share)
{
    return mapChannels ([share] (uint8 a, uint8 b) { return mixByByte (a, b, share); }, from, to);
}

/** A colour laid over a pixel, with the given alpha in place of its own. */
inline SxRgbaPixel laidOver (SxRgbaPixel below, SxRgbaPixel colour, int alpha)
{
    const int rest = multiplyBytes (255 - alpha, below.alpha), sum = alpha + rest;
    const float inverse = 1.0f / (float) jmax (sum, 1);
    const auto mix = [=] (int b, int c) { return (uint8) (int) ((float) (b * rest + c * alpha) * inverse); };
    const SxRgbaPixel mixed ((uint8) sum, mix (below.red, colour.red), mix (below.green, colour.green),
                             mix (below.blue, colour.blue));

    // Where one of the two is all there is, the cutting must not take a level.
    return choose (alpha == 0, below, choose (alpha == 255, withAlpha (colour, 255), mixed));
}
