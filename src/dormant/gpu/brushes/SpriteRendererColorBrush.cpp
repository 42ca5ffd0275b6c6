#include "dormant/gpu/brushes/SpriteRendererColorBrush.h"

#include "dormant/gpu/gl/ShaderStore.h"

namespace
{
// This brush's shaders take a dab's values as attributes, which are the same at all four corners. With the two of every
// brush they are the eight that each context has.
constexpr const char* dabAttributes[] = { "a_pivot", "a_translation", "a_orientation",
                                          "a_color", "a_opacity",     "a_TextureStrength" };
} // namespace

SpriteRendererColorBrush::SpriteRendererColorBrush (const SpriteSheetList& sheetsToUse, float sepia,
                                                    const SxImageAlphaByte* canvas)
    : SpriteRendererTextured (sheetsToUse, canvas, 1)
    , sepiaStrength (sepia)
{
}

String SpriteRendererColorBrush::baseVertexShader() const { return sxGpuColorDabVertexText; }
String SpriteRendererColorBrush::baseFragmentShader() const { return ::fragmentShader (sxGpuColorDabText); }

void SpriteRendererColorBrush::bindExtraAttributes (SxShaderProgram* newProgram)
{
    for (auto* name : dabAttributes)
        newProgram->addAttribute (name);
}

void SpriteRendererColorBrush::setupExtraTextures (const SxImageRgbaBytes& target, bool begin,
                                                   SpriteLocationMap& locations)
{
    SpriteRendererTextured::setupExtraTextures (target, begin, locations);
    glUniform1f (program->uniformIndex ("sepiaStrength"), sepiaStrength);

    for (auto* name : dabAttributes)
        locations[name] = program->attributeIndex (name);
}

void SpriteRendererColorBrush::applySpriteUniforms (Sprite* dab, SpriteLocationMap& locations)
{
    const auto at = [&locations] (const char* name) { return (GLuint) locations.get (name); };
    const auto pivot = dab->getRotationCentre();

    glVertexAttrib2f (at ("a_pivot"), pivot.x, pivot.y);
    glVertexAttrib2f (at ("a_translation"), dab->position.x, dab->position.y);
    glVertexAttrib1f (at ("a_orientation"), dab->angle);
    glVertexAttrib4fv (at ("a_color"), toShaderColour (dab->colour1).data());
    glVertexAttrib1f (at ("a_opacity"), dab->opacity);
    glVertexAttrib1f (at ("a_TextureStrength"), dab->canvasStrength());
}
