#pragma once

#include "dormant/gpu/sprites/SpriteRenderer.h"
#include "framework/image/SxImageAlphaByte.h"

/** Paints on a canvas: a grey pattern, repeated over the picture, takes away from each dab as much as the dab's canvas
    strength says. */
class SpriteRendererTextured : public SpriteRenderer
{
public:
    /** The pattern is copied; without one this is the plain renderer. */
    SpriteRendererTextured (const SpriteSheetList&, const SxImageAlphaByte* canvas, float canvasTextureScale);

    /** The pattern lies elsewhere under each dab, not by the dab's position. */
    virtual void setRandomCanvasOffset (bool random) { randomCanvasOffset = random; }

    void render (SxImageRgbaBytes& target, const Sprites&, bool doUseGreyScale, const SxImageRgbaBytes* source,
                 bool begin, bool finish, bool erase) override;
    void releaseGlResources() override;
    String baseFragmentShader() const override;
    void applySpriteUniforms (Sprite*, SpriteLocationMap&) override;

protected:
    void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) override;

    bool hasCanvas() const { return canvasTexture != nullptr; }
    SxGpuUniforms getCanvasUniforms();

private:
    SxRef<SxImageRgbaBytes> canvasTexture; // as a texture holds it
    float canvasTextureScale;
    GlTexture canvasTextureId;

    bool randomCanvasOffset = false;
    std::map<const Sprite*, Point<float>> canvasOffsets; // of one call: the same in every tile and pass
};
