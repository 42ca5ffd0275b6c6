#pragma once

#include "dormant/effects/records/SxLight.h"
#include "dormant/effects/support/PixelLoops.h"

// What cast shadows and drop shadows share.

inline SxRgbaPixel paintOf (const SxLight& light)
{
    return withAlpha (light.shadowColor, toByte (light.shadowStrength * 255));
}

/** The colour, its alpha scaled by a coverage. */
inline SxRgbaPixel shadowOf (SxRgbaPixel colour, int coverage)
{
    return withAlpha (colour, multiplyBytes (colour.alpha, coverage));
}

inline void putBehind (SxRgbaPixel& pixel, SxRgbaPixel shadow) { pixel = laidOver (shadow, pixel, pixel.alpha); }

inline PixelArea grown (const PixelArea& area, int margin)
{
    return { area.left - margin, area.top - margin, area.right + margin, area.bottom + margin };
}
