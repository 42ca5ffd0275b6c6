#include "FilterCatalogue.h"

#include "dormant/effects/support/PixelLoops.h"

SxRef<SxImageRgbaBytes> makeScene (int width, int height)
{
    auto scene = makeRef<SxImageRgbaBytes> (width, height);
    Random random (7);

    forEachPositionInOrder (
        areaOf (nullptr, *scene),
        [&] (int x, int y)
        {
            const auto wave = [&] (float across, float down)
            { return std::sin ((float) x * across + 2 * std::cos ((float) y * down)); };
            const float ground = wave (0.11f, 0.07f) > 0.2f ? 170 : 70;
            const auto level = [&] (float across, float down)
            { return toByte (ground + 45 * wave (across, down) + 14 * random.nextFloat()); };
            pixelAt (*scene, x, y) = { 255, level (0.05f, 0.13f), level (-0.08f, 0.03f), level (0.02f, 0.09f) };
        });

    return scene;
}
