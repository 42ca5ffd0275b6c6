#include "dormant/gpu/brushes/SpriteRenderer2ColorBrush.h"

#include "dormant/gpu/gl/ShaderStore.h"

namespace
{
constexpr int fadeUnit = 3;
constexpr auto fade1Attribute = "a_fade1_coords", fade2Attribute = "a_fade2_coords";
} // namespace

SpriteRenderer2ColorBrush::SpriteRenderer2ColorBrush (const SpriteSheetList& sheetsToUse,
                                                      const SxImageAlphaByte* canvas, float scale,
                                                      const SxImageRgbaBytes* reference,
                                                      std::unique_ptr<SpriteSheet> fades, float spillStrength,
                                                      const BrushLight& brushLight)
    : SpriteRendererTextured_Spill (sheetsToUse, canvas, scale, reference, spillStrength, brushLight)
    , fadeSheet (std::move (fades))
{
}

String SpriteRenderer2ColorBrush::vertexShader() const
{
    return fades() ? sxGpuFadingDabVertexText : baseVertexShader();
}
String SpriteRenderer2ColorBrush::fragmentShader() const { return ::fragmentShader (sxGpuTwoColorDabText); }
String SpriteRenderer2NormalBrush::fragmentShader() const { return ::fragmentShader (sxGpuTwoNormalDabText); }

String SpriteRenderer2NormalBrush::baseFragmentShader() const
{
    return hasCanvas() && hasFadeAtlas() ? ::fragmentShader (sxGpuTwoNormalDabText)
                                         : SpriteRenderer::baseFragmentShader();
}

String SpriteRendererMultiColorBrush::fragmentShader() const { return ::fragmentShader (sxGpuMultiColorDabText); }

void SpriteRenderer2ColorBrush::bindExtraAttributes (SxShaderProgram* newProgram)
{
    if (fades())
        for (auto* name : { fade1Attribute, fade2Attribute })
            newProgram->addAttribute (name);
}

void SpriteRenderer2ColorBrush::setupExtraTextures (const SxImageRgbaBytes& target, bool begin,
                                                    SpriteLocationMap& locations)
{
    SpriteRendererTextured_Spill::setupExtraTextures (target, begin, locations);

    if (! fades())
        return;

    SxGpuUniforms uniforms;
    uniforms.setTexture ("u_fadeTextureID", fadeUnit,
                         uploadOnce (fadeTexture, fadeSheet != nullptr ? fadeSheet->image.get() : nullptr));
    uniforms.applyTo (*program);

    fade1TexCoords = fade2TexCoords = {};
    fade1Array.emplace ((GLuint) program->attributeIndex (fade1Attribute), fade1TexCoords.data());
    fade2Array.emplace ((GLuint) program->attributeIndex (fade2Attribute), fade2TexCoords.data());
}

const Sprite3Color* SpriteRenderer2ColorBrush::asFading (const Sprite& sprite) const
{
    return fades() && hasFadeAtlas() ? dynamic_cast<const Sprite3Color*> (&sprite) : nullptr;
}

bool SpriteRenderer2ColorBrush::canDraw (const Sprite& sprite) const
{
    const auto* fading = asFading (sprite);

    return SpriteRenderer::canDraw (sprite)
           && (fading == nullptr
               || (fadeSheet->getEntry (fading->fadeIndex1()) != nullptr
                   && fadeSheet->getEntry (fading->fadeIndex2()) != nullptr));
}

void SpriteRenderer2ColorBrush::applySpriteUniforms (Sprite* sprite, SpriteLocationMap& locations)
{
    if (const auto* fading = asFading (*sprite))
    {
        fade1TexCoords = fadeSheet->getEntryTexCoords (fading->fadeIndex1());
        fade2TexCoords = fadeSheet->getEntryTexCoords (fading->fadeIndex2());
    }

    SpriteRendererTextured_Spill::applySpriteUniforms (sprite, locations);
}

void SpriteRenderer2ColorBrush::releaseExtraTextures (bool)
{
    fade1Array.reset();
    fade2Array.reset();
}

void SpriteRenderer2ColorBrush::releaseGlResources()
{
    fadeTexture.reset();
    SpriteRendererTextured_Spill::releaseGlResources();
}
