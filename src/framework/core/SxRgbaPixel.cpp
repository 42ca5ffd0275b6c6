#include "framework/core/SxRgbaPixel.h"

void SxRgbaPixel::blendToward (SxRgbaPixel colour, float t)
{
    const float rest = 1.0f - t;
    const auto blend = [t, rest] (uint8 own, uint8 other)
    {
        const float value = (float) own * rest + (float) other * t;
        return (uint8) (value > 0 ? jmin (value, 255.0f) : 0); // also for a NaN
    };

    red = blend (red, colour.red);
    green = blend (green, colour.green);
    blue = blend (blue, colour.blue);
    alpha = blend (alpha, colour.alpha);
}
