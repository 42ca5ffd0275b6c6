#include "framework/core/SxRgbaPixel.h"

void SxRgbaPixel::blendToward (SxRgbaPixel colour, float t)
{
    const float rest = 1.0f - t;
    const auto blend = [t, rest] (uint8 own, uint8 other)
    { return (uint8) jlimit (0, 255, (int) ((float) own * rest + (float) other * t)); };

    red = blend (red, colour.red);
    green = blend (green, colour.green);
    blue = blend (blue, colour.blue);
    alpha = blend (alpha, colour.alpha);
}
