#pragma once

#include "dormant/gpu/brushes/SpriteRendererTextured.h"

/** Paints the dab pictures in their own colours, moved towards the dab's first colour by the sepia strength. */
class SpriteRendererColorBrush : public SpriteRendererTextured
{
public:
    SpriteRendererColorBrush (const SpriteSheetList&, float sepiaStrength, const SxImageAlphaByte* canvas = nullptr);

    String baseVertexShader() const override;
    String baseFragmentShader() const override;
    void applySpriteUniforms (Sprite*, SpriteLocationMap&) override;

protected:
    void bindExtraAttributes (SxShaderProgram*) override;
    void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) override;

private:
    const float sepiaStrength;
};
