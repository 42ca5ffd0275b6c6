#pragma once

#include "framework/core/toolkit.h"

inline double getLuminance (int red, int green, int blue) { return 0.2126 * red + 0.7152 * green + 0.0722 * blue; }

/** To the nearest whole number, halves to even. */
inline int roundHalfEven (double value) { return (int) std::nearbyint (value); }

inline int getLuminanceByte (int red, int green, int blue)
{
    return jlimit (0, 255, roundHalfEven (getLuminance (red, green, blue)));
}
