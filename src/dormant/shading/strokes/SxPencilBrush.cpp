#include "dormant/shading/strokes/SxPencilBrush.h"

#include "dormant/effects/support/PixelLoops.h"

void SxPencilBrush::rebuildDab()
{
    if (texture != nullptr)
        return SxBrush::rebuildDab();

    const int side = toInt (diameter + 0.99f);
    allocateDab (side, side);

    const float radius = diameter / 2, fadingWidth = radius * softness, middle = (float) dab->width / 2;

    forEachPosition (areaOf (nullptr, *dab),
                     [&] (int x, int y)
                     {
                         const float inside = radius - std::hypot ((float) x - middle, (float) y - middle);
                         pixelAt (*dab, x, y) =
                             toByte (squared (squared (toUnit (inside / fadingWidth))) * opacity * 255);
                     });
}
