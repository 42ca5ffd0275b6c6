#include "dormant/gpu/brushes/SpriteRendererTextured_Spill.h"

#include "dormant/effects/records/SxLight.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "framework/image/ResampleMode.h"

namespace
{
constexpr int referenceUnit = 5;
constexpr float azimuthShiftTurns = 0.7853981634f;

std::vector<float> getSize (const SxImageRgbaBytes& picture)
{
    return { (float) picture.width, (float) picture.height };
}
} // namespace

SpriteRendererTextured_Spill::SpriteRendererTextured_Spill (const SpriteSheetList& sheetsToUse,
                                                            const SxImageAlphaByte* canvas, float scale,
                                                            const SxImageRgbaBytes* reference, float spillStrength,
                                                            const BrushLight& brushLight)
    : SpriteRendererTextured (sheetsToUse, canvas, scale)
    , light (brushLight)
    , referenceImage (reference)
    , spill (spillStrength)
{
}

String SpriteRendererTextured_Spill::baseFragmentShader() const
{
    return hasCanvas() ? ::fragmentShader (sxGpuSpillDabText) : SpriteRenderer::baseFragmentShader();
}

void SpriteRendererTextured_Spill::render (SxImageRgbaBytes& target, const Sprites& sprites, bool doUseGreyScale,
                                           const SxImageRgbaBytes* source, bool begin, bool finish, bool erase)
{
    if (referenceImage != nullptr && isDrawnInTiles (target))
    {
        stretchedReference = SxImageRgbaBytes::createCopy (referenceImage);

        if (getSize (*referenceImage) != getSize (target))
            stretchedReference->resize (target.width, target.height, ResampleMode::bilinear);
    }

    SpriteRendererTextured::render (target, sprites, doUseGreyScale, source, begin, finish, erase);
    stretchedReference = referenceTile = nullptr;
}

void SpriteRendererTextured_Spill::prepareTile (const SxRect& tile)
{
    if (stretchedReference != nullptr)
        referenceTile = cutOut (*stretchedReference, tile);
}

SxGpuUniforms SpriteRendererTextured_Spill::getLightUniforms (float azimuth, float elevation) const
{
    const auto direction = SxLight ({ azimuth, elevation }, light.colour).getDirection();
    const auto colour = toShaderColour (light.colour);

    SxGpuUniforms uniforms;
    uniforms.setFloats ("lightNormal", { direction.x, direction.y, direction.z });
    uniforms.setFloats ("lightColor", { colour.begin(), colour.end() });
    uniforms.setFloat ("u_depth", jlimit (0.0f, 1.0f, light.depth));
    uniforms.setFloat ("lightAdjuster", lightAdjuster);
    uniforms.setFloat ("shadowAdjuster", shadowAdjuster);
    return uniforms;
}

void SpriteRendererTextured_Spill::setupExtraTextures (const SxImageRgbaBytes& target, bool begin,
                                                       SpriteLocationMap& locations)
{
    SpriteRendererTextured::setupExtraTextures (target, begin, locations);

    const auto* reference = referenceTile != nullptr ? referenceTile.get() : referenceImage;
    const auto* atlas = call.usesDefaultDab || sheets.sheets.empty() ? spriteSheet() : sheets.sheets[0];

    auto uniforms = getLightUniforms (light.azimuth - azimuthShiftTurns, -light.elevation);
    uniforms.setTexture ("u_origImage", referenceUnit, uploadOnce (referenceTexture, reference));
    uniforms.setFloat ("u_spill", spill);

    if (reference != nullptr)
        uniforms.setFloats ("u_origImageTextureResolution", getSize (*reference));

    if (atlas->image != nullptr)
        uniforms.setFloats ("u_brush_tex_resolution", getSize (*atlas->image));

    uniforms.applyTo (*program);
}

void SpriteRendererTextured_Spill::releaseGlResources()
{
    referenceTexture.reset();
    SpriteRendererTextured::releaseGlResources();
}
