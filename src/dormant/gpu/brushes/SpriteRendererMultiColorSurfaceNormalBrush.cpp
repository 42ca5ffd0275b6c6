#include "dormant/gpu/brushes/SpriteRendererMultiColorSurfaceNormalBrush.h"

#include "dormant/gpu/gl/ShaderStore.h"

namespace
{
using Brush = SpriteRendererMultiColorSurfaceNormalBrush;

constexpr int normalUnit = 6;
} // namespace

Brush::SpriteRendererMultiColorSurfaceNormalBrush (const SpriteSheetList& sheetsToUse, const SxImageAlphaByte* canvas,
                                                   float scale, const SxImageRgbaBytes* reference,
                                                   std::unique_ptr<SpriteSheet> fades,
                                                   std::unique_ptr<SpriteSheet> normals, float spillStrength,
                                                   const BrushLight& brushLight)
    : SpriteRendererMultiColorBrush (sheetsToUse, canvas, scale, reference, std::move (fades), spillStrength,
                                     brushLight)
    , normalSheet (std::move (normals))
{
}

String Brush::fragmentShader() const
{
    return hasNormalSheet() ? ::fragmentShader (sxGpuSurfaceNormalDabText)
                            : SpriteRendererMultiColorBrush::fragmentShader();
}

void Brush::addNormalTexture (SxGpuUniforms& uniforms)
{
    if (hasNormalSheet())
        uniforms.setTexture ("u_normalTexture", normalUnit, uploadOnce (normalTexture, normalSheet->image.get()));
}

void Brush::setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap& locations)
{
    SpriteRendererMultiColorBrush::setupExtraTextures (target, begin, locations);

    SxGpuUniforms uniforms;
    addNormalTexture (uniforms);
    uniforms.applyTo (*program);
}

void Brush::releaseGlResources()
{
    normalTexture.reset();
    SpriteRendererMultiColorBrush::releaseGlResources();
}
