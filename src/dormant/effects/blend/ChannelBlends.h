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
constexpr auto screen = [] (uint16 b, uint16 s) { return (uint8) (255 - over255 ((255 - b) * (255 - s) + 254)); };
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
{
    const float top = s == 0 ? 0 : 255.001f; // the thousandth makes up for the rounding of the reciprocal
    return jmax (0, (int) (top - (float) (255 - b) * (255 / (float) jmax (1, s))));
};

constexpr auto softDodge = [] (int a, int c)
{ return a + c >= 256 ? quotient ((a - 255) * 128, c) + 255 : quotient (a == 255 ? 255 : c * 128, jmax (1, 255 - a)); };

constexpr auto overlay = [] (uint16 b, uint16 s)
{
    const uint16 mirror = b < 128 ? 0 : 255; // light bases work on the negatives
    return (uint8) (over255 (2 * (b ^ mirror) * (s ^ mirror)) ^ mirror);
};

constexpr auto overlayOver256 = [] (uint16 b, uint16 s)
{
    const uint16 mirror = b < 128 ? 0 : 255;
    return (uint8) (((uint16) ((b ^ mirror) * (s ^ mirror)) >> 7) ^ mirror);
};

constexpr auto softLight = [] (int b, int s)
{ return multiply (multiply (b, s), 255 - b) + multiply (255 - multiply (255 - b, 255 - s), b); };

/** The blend is 0 to 1: below a half it darkens towards black, above it scales the base up by half. */
constexpr auto lightenOrDarken = [] (int base, float blend)
{
    const auto b = (float) base;
    const bool lightens = blend > 0.5f;
    return toByte (b + (lightens ? b : 2 * (255 - b)) * (blend - 0.5f));
};
}

/** A byte as 0 to 1. */
inline float shareOf (int byte) { return (float) byte / 255; }

/** Like mixPixels and within one level of it, but in 16 bits; the share is a byte. */
inline SxRgbaPixel mixByByte (SxRgbaPixel from, SxRgbaPixel to, uint8 share)
{
    return mapChannels ([share] (uint8 a, uint8 b) { return ChannelBlends::over255 (a * (255 - share) + b * share); },
                        from, to);
}

/** The same for mixBytes, as a function of the two bytes. The share counts in 1024ths and may overshoot. */
inline auto mixerFor (float share)
{
    const float limited = jmin (share > -31.0f ? share : -31.0f, 31.0f);

    return [steps = (int16) (limited * 1024 + 0.5f)] (uint8 from, uint8 to)
    { return toByte ((int16) (from + (int16) ((int16) ((to - from) * 64) * steps >> 16))); };
}

/** Between whole words, which takes no branch. */
inline SxRgbaPixel choose (bool first, SxRgbaPixel a, SxRgbaPixel b)
{
    return SxRgbaPixel (first ? a.getPacked() : b.getPacked());
}

inline SxRgbaPixel asGrey (SxRgbaPixel p) { return greyPixel (p.alpha, (uint8) ((uint16) colourSum (p) / 3)); }
