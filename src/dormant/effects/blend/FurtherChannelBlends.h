#pragma once

#include "dormant/effects/support/Bytes.h"
#include "framework/image/ChannelBlends.h"

// The formulas for one channel that no layer uses.

namespace ChannelBlends
{
/** n / d for whole numbers below 2^24, where floats give the same. There is no vector form of the integer division. */
constexpr auto quotient = [] (int n, int d) { return (int) ((float) n / (float) d); };

constexpr auto linearBurn = [] (int b, int s) { return jmax (0, b + s - 255); };
constexpr auto reflect = [] (int a, int c) { return quotient (a == 255 ? 255 : c * c, jmax (1, 255 - a)); };

constexpr auto softDodge = [] (int a, int c)
{ return a + c >= 256 ? quotient ((a - 255) * 128, c) + 255 : quotient (a == 255 ? 255 : c * 128, jmax (1, 255 - a)); };

constexpr auto overlayOver256 = [] (uint16 b, uint16 s)
{
    const uint16 mirror = b < 128 ? 0 : 255;
    return (uint8) (((uint16) ((b ^ mirror) * (s ^ mirror)) >> 7) ^ mirror);
};

/** Below the middle the source darkens towards black, above it it scales the base up by half. */
constexpr auto lightenOrDarken = [] (uint16 b, uint16 s)
{
    const uint16 mirror = s < 128 ? 255 : 0;
    const auto change = over255 ((b ^ mirror) * (2 * (s ^ mirror) - 255) + (mirror & 254));
    return (uint8) (s < 128 ? (b > change ? b - change : 0) : jmin<uint16> (255, b + change / 2));
};
}

/** A byte as 0 to 1. */
inline float shareOf (int byte) { return (float) byte / 255; }

inline auto mixerFor (float share)
{
    return [share] (int from, int to) { return mixBytes (from, to, share); };
}

/** Like mapColours with one value for all three, so that what follows from it is worked out once. */
template <class Blend>
[[gnu::always_inline]] inline SxRgbaPixel blendWithGrey (Blend blend, SxRgbaPixel p, uint8 grey)
{
    return { p.alpha, toByte (blend (p.red, grey)), toByte (blend (p.green, grey)), toByte (blend (p.blue, grey)) };
}
