#pragma once

#include "dormant/effects/support/Bytes.h"

// What the blends make of one channel of a base and a source, both from 0 to 255. They are lambdas so that mapColours
// inlines them.

namespace ChannelBlends
{
constexpr auto multiply = [] (int b, int s) { return multiplyBytes (b, s); };
constexpr auto multiplyOver256 = [] (int b, int s) { return b * s >> 8; };
constexpr auto screen = [] (int b, int s) { return 255 - ((255 - b) * (255 - s) + 254) / 255; };
constexpr auto dodge = [] (int b, int s) { return jmin (255, b * 256 / (256 - s)); };
constexpr auto burn = [] (int b, int s) { return jmax (0, b - ((255 - b) * (255 - s) + 254) / 255); };
constexpr auto linearBurn = [] (int b, int s) { return jmax (0, b + s - 255); };
constexpr auto linearLight = [] (int b, int s) { return ((255 - s) * burn (b, s) + s * dodge (b, s)) / 255; };
constexpr auto colourBurn = [] (int b, int s) { return s == 0 ? 0 : jmax (0, 255 - (255 * (255 - b) + s - 1) / s); };
constexpr auto reflect = [] (int a, int c) { return a == 255 ? 255 : c * c / (255 - a); };

constexpr auto softDodge = [] (int a, int c)
{ return a + c >= 256 ? (a - 255) * 128 / c + 255 : (a == 255 ? 255 : c * 128 / (255 - a)); };

constexpr auto overlay = [] (int b, int s)
{ return b < 128 ? 2 * b * s / 255 : 255 - 2 * (255 - b) * (255 - s) / 255; };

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
