#pragma once

#include "dormant/effects/support/Bytes.h"

// What the blends make of one channel of a base and a source, both from 0 to 255. They are lambdas so that mapColours
// inlines them.

namespace ChannelBlends
{
/** n / d for whole numbers below 2^24, where floats give the same. There is no vector form of the integer division. */
constexpr auto quotient = [] (int n, int d) { return (int) ((float) n / (float) d); };

/** n / 255 for 0 to 65535. Here and below, 16 bits let twice as many values share a register. */
constexpr auto over255 = [] (int n) { return (uint16) ((uint16) n / 255); };

constexpr auto multiply = [] (uint16 b, uint16 s) { return over255 (b * s + 127); };
constexpr auto multiplyOver256 = [] (int b, int s) { return b * s >> 8; };
constexpr auto screen = [] (int b, int s) { return 255 - over255 ((255 - b) * (255 - s) + 254); };
constexpr auto dodge = [] (int b, int s) { return jmin (255, quotient (b * 256, 256 - s)); };
constexpr auto linearBurn = [] (int b, int s) { return jmax (0, b + s - 255); };
constexpr auto reflect = [] (int a, int c) { return quotient (a == 255 ? 255 : c * c, jmax (1, 255 - a)); };

constexpr auto burn = [] (uint16 b, uint16 s)
{
    const auto loss = over255 ((255 - b) * (255 - s) + 254);
    return (uint16) (b > loss ? b - loss : 0);
};

constexpr auto linearLight = [] (uint16 b, uint16 s)
{ return (uint8) over255 ((uint16) ((255 - s) * burn (b, s)) + (uint16) (s * (uint16) dodge (b, s))); };

constexpr auto colourBurn = [] (int b, int s)
{ return jmax (0, 255 - quotient (s == 0 ? 255 : 255 * (255 - b) + s - 1, jmax (1, s))); };

constexpr auto softDodge = [] (int a, int c)
{ return a + c >= 256 ? quotient ((a - 255) * 128, c) + 255 : quotient (a == 255 ? 255 : c * 128, jmax (1, 255 - a)); };

constexpr auto overlay = [] (uint16 b, uint16 s)
{
    const uint16 mirror = b < 128 ? 0 : 255; // light bases work on the negatives
    return (uint8) (over255 (2 * (b ^ mirror) * (s ^ mirror)) ^ mirror);
};

constexpr auto overlayOver256 = [] (int b, int s) { return b < 128 ? b * s >> 7 : 255 - ((255 - b) * (255 - s) >> 7); };

constexpr auto softLight = [] (int b, int s)
{ return multiply (multiply (b, s), 255 - b) + multiply (255 - multiply (255 - b, 255 - s), b); };

/** The blend is 0 to 1: below a half it darkens towards black, above it scales the base up by half. */
constexpr auto lightenOrDarken = [] (int base, float blend)
{
    const auto b = (float) base;
    return toByte (blend > 0.5f ? b + (blend - 0.5f) * b : b - (255 - b) * (1 - 2 * blend));
};
}

/** A byte as 0 to 1. */
inline float shareOf (int byte) { return (float) byte / 255; }

inline SxRgbaPixel asGrey (SxRgbaPixel p) { return greyPixel (p.alpha, greyOf (p)); }
