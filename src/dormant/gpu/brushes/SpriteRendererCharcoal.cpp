#include "dormant/gpu/brushes/SpriteRendererCharcoal.h"

#include "dormant/gpu/gl/ShaderStore.h"

SpriteRendererCharcoal::SpriteRendererCharcoal (const SpriteSheetList& sheetsToUse, const SxImageAlphaByte* canvas,
                                                float scale, const SxPoint& offset, const SxImageRgbaBytes* reference,
                                                float spillStrength)
    : SpriteRendererTextured_Spill (sheetsToUse, canvas, scale, reference, spillStrength, {})
    , canvasOffset (offset)
{
}

String SpriteRendererCharcoal::baseFragmentShader() const { return ::fragmentShader (sxGpuCharcoalDabText); }

void SpriteRendererCharcoal::setupExtraTextures (const SxImageRgbaBytes& target, bool begin,
                                                 SpriteLocationMap& locations)
{
    SpriteRendererTextured_Spill::setupExtraTextures (target, begin, locations);
    glUniform2f (program->uniformIndex ("canvasOffset"), canvasOffset.x, canvasOffset.y);
}
