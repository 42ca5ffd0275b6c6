#include "dormant/shading/relief/PerspectiveWarp.h"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/ResampleMode.h"

namespace
{
void warp (const SxImageRgbaBytes& source, SxImageRgbaBytes& image, const SxFloatPlane& heights, const SxPoint& centre,
           float strength, const SxRect* band)
{
    constexpr int costOfSample = 8;
    const Unchanged input (source, image);
    const float middle[] = { centre.x, centre.y };

    forEachPosition (
        areaOf (band, source, image),
        [&] (int x, int y)
        {
            auto fromX = (float) x, fromY = (float) y;
            displaceByHeightAround (fromX, fromY, middle, heights, strength);
            pixelAt (image, x, y) = input->sample (fromX, fromY, ResampleMode::bilinear);
        },
        costOfSample);
}
}

void warpImageByMaterialBulge (SxImageRgbaBytes& image, const SxFloatPlane& heights, const SxMaterial& material)
{
    warp (image, image, heights, { (float) heights.width * 0.5f, (float) heights.height * 0.5f },
          material.pixelScale * material.bulge, nullptr);
}

void warpImageAround (SxImageRgbaBytes& image, const SxFloatPlane& heights, const SxMaterial& material,
                      const SxPoint& centre)
{
    warpImageRows (image, image, heights, material, centre, kUnsetRect);
}

void warpImageRows (const SxImageRgbaBytes& source, SxImageRgbaBytes& image, const SxFloatPlane& heights,
                    const SxMaterial& material, const SxPoint& centre, const SxRect& band)
{
    warp (source, image, heights, centre, sizeScale (image) * material.bulge, &band);
}
