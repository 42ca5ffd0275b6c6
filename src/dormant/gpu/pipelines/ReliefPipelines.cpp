#include "dormant/gpu/pipelines/Pipelines.h"

#include "dormant/gpu/filters/DepthShadowFilters.h"
#include "dormant/gpu/filters/SxGpuGaussianBlur.h"
#include "dormant/shading/relief/BumpLighting.h"
#include "dormant/shading/relief/ReliefShadows.h"
#include "dormant/shading/shadows/ShadowPixels.h"

namespace
{
constexpr int shadowBlurPasses = 2;

SxFloatPlane cutPlane (const SxFloatPlane& plane, const SxGpuTile& tile)
{
    SxFloatPlane part (tile.width, tile.height);
    copyPartOf (plane, (int) tile.outer.left, (int) tile.outer.top, part);
    return part;
}

/** The shadows that a filter finds on a plane, at the image's size; null without GL. setup (filter, tile) sets it up.
 */
template <class Filter, class Setup>
SxRef<SxImageAlphaByte> findShadows (const SxImageRgbaBytes& image, const SxFloatPlane& heights, int rayReach,
                                     float blurSigma, Setup setup)
{
    const auto range = rangeOf (heights);
    SxImageRgbaBytes shadows (heights.width, heights.height);

    const auto build = [&] (SxGpuTileChain& chain)
    {
        auto& filter = chain.add<Filter>();
        filter.setWholePlane (range, sizeScale (heights));
        setup (filter, chain.tile);

        if (blurSigma > 0)
            chain.add<SxGpuGaussianBlur>().initWithSigma (blurSigma, shadowBlurPasses, false);
    };

    if (heights.getNumPixels() == 0
        || ! filterInTiles (shadows, usualTileEdge(), rayReach + SxGpuGaussianBlur::reach (blurSigma, shadowBlurPasses),
                            build))
        return nullptr;

    if (shadows.width != image.width || shadows.height != image.height)
        shadows.resizeOnGpu (gpuSize (image.width, image.height), 1);

    if (shadows.width != image.width || shadows.height != image.height)
        return nullptr;

    auto mask = makeRef<SxImageAlphaByte> (image.width, image.height);
    shadows.extractChannel (*mask, 1);
    return mask;
}

/** The heights with the picture's opaque parts lifted, and its transparent ones sunk to the lowest level. */
SxFloatPlane raisedByAlpha (SxFloatPlane heights, const SxImageRgbaBytes& image, float lift)
{
    const float lowest = rangeOf (heights).x;

    for (int y = 0; y < heights.height; ++y)
    {
        auto* pixels = image.getRowPointer ((int) ((int64) y * image.height / heights.height));

        for (int x = 0; x < heights.width; ++x)
        {
            auto& height = heights.getRowPointer (y)[x];
            const float opacity = pixels[(int64) x * image.width / heights.width].alpha / 255.0f;
            height = opacity * lift + opacity * height + (1 - opacity) * lowest;
        }
    }

    return heights;
}
}

void SxImageRgbaBytes::bumpMapLightingOnGpu (const SxImageAlphaByte& bumpMap, float bumpScale, float azimuth,
                                             float elevation, float heightAmount, float lightAdjuster,
                                             float shadowAdjuster)
{
    if (bumpMap.getNumPixels() == 0)
        return;

    const bool liesPixelByPixel = bumpScale == 1 && bumpMap.width == width && bumpMap.height == height;

    if (! liesPixelByPixel && ! maxTextureSizeAtLeast (jmax (bumpMap.width, bumpMap.height)))
    {
        SxImageAlphaByte repeated (width, height);
        repeated.tileTexture (bumpMap, bumpScale, {});
        return bumpMapLightingOnGpu (repeated, 1, azimuth, elevation, heightAmount, lightAdjuster, shadowAdjuster);
    }

    constexpr int margin = 20;
    const auto repeated = liesPixelByPixel ? nullptr : greysOf (bumpMap);
    const auto light = makeBumpLight (azimuth, elevation).getDirection();

    filterInTiles (*this, standardTileEdge, margin,
                   [&] (SxGpuTileChain& chain)
                   {
                       auto& bump = repeated ? *repeated : chain.cutAsGreys (bumpMap);
                       auto& filter = chain.add<SxGpuStage>();
                       filter.initWithFragmentShader (
                           fragmentShader (repeated ? sxGpuBumpLightingOffsetText : sxGpuBumpLightingText));
                       filter.setSideImage ("bumpMapTexture", 3, bump);
                       filter.getUniforms().setFloats ("lightColor", { 1, 1, 1, 1 });
                       filter.getUniforms().setFloats ("lightNormal", { light.x, light.y, light.z });
                       filter.setFloatUniform (bumpNormalHeight (sizeScale (*this), heightAmount) / 255,
                                               "normalizedHeight");
                       filter.setSizeUniform (gpuSize (bump.width, bump.height), "bumpMapTextureResolution");
                       filter.setFloatUniform (bumpScale, "bumpMapTextureScale");
                       filter.setSizeUniform (chain.tile.place.origin, "bumpMapOffset");
                       filter.setFloatUniform (lightAdjuster, "lightAdjuster");
                       filter.setFloatUniform (shadowAdjuster, "shadowAdjuster");
                   });
}

void SxImageRgbaBytes::bumpMapLightingDefaultOnGpu (const SxImageAlphaByte& bumpMap, float bumpScale,
                                                    float heightAmount, float lightAdjuster, float shadowAdjuster)
{
    bumpMapLightingOnGpu (bumpMap, bumpScale, -45, 55, heightAmount, lightAdjuster, shadowAdjuster);
}

void SxImageRgbaBytes::shadowPaperOnGpu (const SxFloatPlane& heights, const SxShading& shading, int lightIndex,
                                         float scale)
{
    if (shading.lights.empty())
        return;

    const int index = jlimit (0, (int) shading.lights.size() - 1, lightIndex);
    const auto& light = *shading.lights[(size_t) index];
    const int reach = SxGpuDepthShadow::reach (SxGpuDepthShadow::paperMarch, rangeOf (heights), shading, index, scale);
    const auto setup = [&] (auto& filter, auto& tile)
    { filter.setup (cutPlane (heights, tile), &shading, index, scale); };

    if (const auto shadows = findShadows<SxGpuRenderShadowPaper> (
            *this, heights, reach, light.shadowRadius * 0.25f * sizeScale (heights), setup))
        paintShadows (*this, *shadows, nullptr, light);
}

void SxImageRgbaBytes::shadowPaperDualDepthOnGpu (const SxFloatPlane& heights, const SxFloatPlane& secondHeights,
                                                  const SxShading& shading, int lightIndex, float scale)
{
    if (shading.lights.empty())
        return;

    const int index = jlimit (0, (int) shading.lights.size() - 1, lightIndex);
    const float pixelScale = sizeScale (heights);
    const int reach =
        SxGpuDepthShadow::reach (SxGpuDepthShadow::dualMarch, rangeOf (heights), shading, index, scale * pixelScale);
    const auto setup = [&] (auto& filter, auto& tile)
    { filter.setup (cutPlane (heights, tile), cutPlane (secondHeights, tile), &shading, index, scale, pixelScale); };

    if (const auto shadows = findShadows<SxGpuRenderShadowPaperDualDepth> (*this, heights, reach, 0, setup))
        paintShadows (*this, *shadows, nullptr, *shading.lights[(size_t) index]);
}

void SxImageRgbaBytes::dropShadowOnGpu (const SxFloatPlane& heights, const SxShading& shading, float scale,
                                        float blurScale)
{
    if (shading.lights.empty() || getNumPixels() == 0)
        return;

    SxImageRgbaBytes layer (width, height);

    for (int index = 0; index < (int) shading.lights.size(); ++index)
    {
        const auto& light = *shading.lights[(size_t) index];
        const auto raised = raisedByAlpha (heights, *this, light.shadowHeight / 15 * 3.5f);
        const int reach = SxGpuDepthShadow::reach (SxGpuDepthShadow::dropMarch, rangeOf (raised), shading, index,
                                                   scale * sizeScale (raised));
        const auto setup = [&] (auto& filter, auto& tile)
        { filter.setup (cutPlane (raised, tile), &shading, index, scale); };
        const auto shadows = findShadows<SxGpuDropShadow> (
            *this, raised, reach, (float) ((light.shadowRadius * 0.85 + 3) * blurScale), setup);

        if (! shadows)
            return;

        const auto paint = paintOf (light);

        for (size_t i = 0; i < getNumPixels(); ++i)
            putBehind (layer.pixels[i], shadowOf (paint, shadows->pixels[i]));
    }

    for (size_t i = 0; i < getNumPixels(); ++i)
        putBehind (pixels[i], layer.pixels[i]);
}

void SxShading::castReliefShadowsBlurred (SxImageRgbaBytes& image, const SxImageAlphaByte* mask,
                                          const SxFloatPlane& heights, float strength) const
{
    for (size_t index = 0; index < lights.size(); ++index)
    {
        const auto shadows = findSolidShadows (*this, (int) index, heights, strength);
        scaleShadows (*shadows, image.width, image.height);
        shadows->gaussianBlurOnGpu (lights[index]->shadowRadius * 0.25f * sizeScale (image), false);
        paintShadows (image, *shadows, mask, *lights[index]);
    }
}
