#include "dormant/gpu/filters/DepthShadowFilters.h"

#include "dormant/effects/support/PixelLoops.h"
#include "dormant/gpu/tiles/Tiles.h"

const SxGpuDepthShadow::March SxGpuDepthShadow::paperMarch { sxGpuShadowPaperText, 0, 0.1f, 0.01f };
const SxGpuDepthShadow::March SxGpuDepthShadow::dropMarch { sxGpuDropShadowText, 0, 0.1f, 0.01f };
const SxGpuDepthShadow::March SxGpuDepthShadow::dualMarch { sxGpuShadowPaperDualDepthText, 255, 5.5f / 255,
                                                            1 / 255.0f };

namespace
{
SxPoint rayStep (const SxGpuDepthShadow::March& march, const SxPoint& range, const SxShading& shading, int lightIndex,
                 float scale)
{
    SxPoint step;
    shading.shiftByLightShadow (step, std::abs (range.y - range.x) * march.heightShare * scale, (float) lightIndex);
    return step;
}
}

int SxGpuDepthShadow::reach (const March& march, const SxPoint& range, const SxShading& shading, int lightIndex,
                             float scale)
{
    const auto step = rayStep (march, range, shading, lightIndex, scale);
    return reachInPixels (jmax (std::abs (step.x), std::abs (step.y)) / march.depthScaler) + 1;
}

float SxGpuDepthShadow::pixelScaleFor (const SxFloatPlane& plane) const
{
    return wholePlane ? wholePlane->second : sizeScale (plane);
}

void SxGpuDepthShadow::setupMarch (const March& march, const SxFloatPlane& plane, const SxFloatPlane* secondPlane,
                                   const SxShading& shading, int lightIndex, float scale)
{
    const auto range = wholePlane ? wholePlane->first : rangeOf (plane);
    const double span = range.y - range.x;
    const auto depthByte = [&] (float height)
    { return span > 0 ? toByte ((height - range.x) * 255.0 / span) : (uint8) 0; };

    depthImage = makeRef<SxImageRgbaBytes> (plane.width, plane.height);

    for (size_t i = 0; i < plane.getNumPixels(); ++i)
        depthImage->pixels[i] = { 0, depthByte (plane.pixels[i]),
                                  secondPlane != nullptr ? depthByte (secondPlane->pixels[i]) : (uint8) 0, 0 };

    const auto step = rayStep (march, range, shading, lightIndex, scale);
    initWithFragmentShader (withLoopLength (fragmentShader (march.body), String (march.loopLength)));
    setSideImage ("depthImageTexture", 4, *depthImage, GL_NEAREST);
    setFloatUniform (0, "minDepth");
    setFloatUniform (1, "maxDepth");
    setFloatUniform (march.depthScaler, "depthScaler");
    setFloatUniform (step.x, "shadowDisplaceX");
    setFloatUniform (step.y, "shadowDisplaceY");
}
