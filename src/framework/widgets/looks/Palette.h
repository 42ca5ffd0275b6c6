#pragma once

#include "framework/core/SxRgbaPixel.h"

/** The colours of the user interface, as 0xAARRGGBB. */
namespace Palette
{
constexpr uint32 ground = 0xFF2D2D2D;
constexpr uint32 panel = 0xFF414141;
constexpr uint32 raised = 0xFF505050;
constexpr uint32 well = 0xFF202020;
constexpr uint32 accent = 0xFF4FC3D4;
constexpr uint32 accentDark = 0xFF3DB0C0;
constexpr uint32 button = 0xFF338694;
constexpr uint32 text = 0xFFFAFAFA;
constexpr uint32 line = 0xFF969696;
constexpr uint32 focus = 0xFFB8F0F7;
} // namespace Palette

inline Colour toColour (SxRgbaPixel pixel) { return Colour (pixel.red, pixel.green, pixel.blue, pixel.alpha); }

inline SxRgbaPixel toPixel (Colour colour)
{
    return { colour.getAlpha(), colour.getRed(), colour.getGreen(), colour.getBlue() };
}

inline SxRgbaPixel toPixel (uint32 argb) { return toPixel (Colour (argb)); }
