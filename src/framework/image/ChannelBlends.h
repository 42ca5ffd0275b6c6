#pragma once

#include "framework/image/PixelArithmetic.h"

// What the blends make of one channel of a base and a source, both from 0 to 255. They are lambdas so that mapColours
// inlines them.

namespace ChannelBlends
{
constexpr auto darken = [] (uint8 b, uint8 s) { return jmin (b, s); };
constexpr auto multiply = [] (uint16 b, uint16 s) { return over255 (b * s + 127); };
constexpr auto multiplyOver256 = [] (int b, int s) { return b * s >> 8; };
constexpr auto screen = [] (uint16 b, uint16 s) { return (uint8) (255 - over255 ((255 - b) * (255 - s) + 254)); };

// In this and in colourBurn a thousandth makes up for the rounding of the reciprocal, which a grey's channels share.
constexpr auto dodge = [] (int b, int s) { return jmin (255, (int) ((float) b * (256.001f / (float) (256 - s)))); };

constexpr auto burn = [] (uint16 b, uint16 s)
{
    const auto loss = over255 ((255 - b) * (255 - s) + 254);
    return (uint16) (b > loss ? b - loss : 0);
};

constexpr auto linearLight = [](uint16 b, uint16 s) __attribute__ ((always_inline))
{
    return (uint8) over255 ((uint16) ((255 - s) * burn (b, s)) + (uint16) (s * (uint16) dodge (b, s)));
};

constexpr auto colourBurn = [] (int b, int s)
{
    const float top = s == 0 ? 0 : 255.001f;
    return jmax (0, (int) (top - (float) (255 - b) * (255 / (float) jmax (1, s))));
};

constexpr auto overlay = [] (uint16 b, uint16 s)
{
    const uint16 mirror = b < 128 ? 0 : 255; // light bases work on the negatives
    return (uint8) (over255 (2 * (b ^ mirror) * (s ^ mirror)) ^ mirror);
};

constexpr auto hardLight = [] (uint16 b, uint16 s) { return overlay (s, b); };

constexpr auto softLight = [] (int b, int s)
{ return multiply (multiply (b, s), 255 - b) + multiply (255 - multiply (255 - b, 255 - s), b); };
}
