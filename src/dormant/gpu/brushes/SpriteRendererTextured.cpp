#include "dormant/gpu/brushes/SpriteRendererTextured.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "dormant/gpu/tiles/SxGpuTileChain.h"

namespace
{
constexpr int canvasUnit = 2;
} // namespace

SpriteRendererTextured::SpriteRendererTextured (const SpriteSheetList& sheetsToUse, const SxImageAlphaByte* canvas,
                                                float scale)
    : SpriteRenderer (sheetsToUse)
    , canvasTextureScale (scale > 0 ? scale : 1)
{
    if (canvas == nullptr)
        return;

    canvasTexture = greysOf (*canvas);
    canvasTexture->convertArgbToRgbaOrder();
}

String SpriteRendererTextured::baseFragmentShader() const
{
    return hasCanvas() ? ::fragmentShader (sxGpuCanvasDabText) : SpriteRenderer::baseFragmentShader();
}

void SpriteRendererTextured::render (SxImageRgbaBytes& target, const Sprites& sprites, bool doUseGreyScale,
                                     const SxImageRgbaBytes* source, bool begin, bool finish, bool erase)
{
    canvasOffsets.clear();
    SpriteRenderer::render (target, sprites, doUseGreyScale, source, begin, finish, erase);
}

SxGpuUniforms SpriteRendererTextured::getCanvasUniforms()
{
    SxGpuUniforms uniforms;
    uniforms.setTexture ("u_canvasTexture", canvasUnit, uploadOnce (canvasTextureId, canvasTexture.get()));
    uniforms.setFloat ("u_canvasTextureScale", canvasTextureScale);

    if (hasCanvas())
        uniforms.setFloats ("u_canvasTextureResolution",
                            { (float) canvasTexture->width, (float) canvasTexture->height });

    return uniforms;
}

void SpriteRendererTextured::setupExtraTextures (const SxImageRgbaBytes&, bool, SpriteLocationMap&)
{
    if (! drawingTiles)
        canvasOffsets.clear();

    getCanvasUniforms().applyTo (*program);
}

void SpriteRendererTextured::applySpriteUniforms (Sprite* sprite, SpriteLocationMap& locations)
{
    glUniform1f (locations.get ("u_canvasTextureStrength"), sprite->canvasStrength());

    if (! hasCanvas() || ! randomCanvasOffset)
        return;

    const auto [entry, isNew] = canvasOffsets.try_emplace (sprite);
    auto& offset = entry->second;

    if (isNew)
        offset = { noiseRandomFloat() * resolution.x, noiseRandomFloat() * resolution.y };

    glUniform2f (locations.get ("u_pos"), offset.x, offset.y);
}

void SpriteRendererTextured::releaseGlResources()
{
    canvasTextureId.reset();
    SpriteRenderer::releaseGlResources();
}
