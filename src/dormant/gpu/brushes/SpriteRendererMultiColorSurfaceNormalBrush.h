#pragma once

#include "dormant/gpu/brushes/SpriteRenderer2ColorBrush.h"

/** Lights each dab as it is drawn, by a normal map that lies in the normal sheet where the dab's picture lies in its
    own. Without that sheet the dabs are flat. */
class SpriteRendererMultiColorSurfaceNormalBrush : public SpriteRendererMultiColorBrush
{
public:
    SpriteRendererMultiColorSurfaceNormalBrush (const SpriteSheetList&, const SxImageAlphaByte* canvas,
                                                float canvasTextureScale, const SxImageRgbaBytes* referenceImage,
                                                std::unique_ptr<SpriteSheet> fadeSheet,
                                                std::unique_ptr<SpriteSheet> normalSheet, float spill,
                                                const BrushLight&);

    void releaseGlResources() override;
    String fragmentShader() const override;

protected:
    void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) override;

    bool hasNormalSheet() const { return normalSheet != nullptr && normalSheet->image != nullptr; }
    void addNormalTexture (SxGpuUniforms&);

private:
    const std::unique_ptr<SpriteSheet> normalSheet;
    GlTexture normalTexture;
};
