#pragma once

#include "dormant/gpu/brushes/SpriteRendererTextured_Spill.h"

/** Colour that only the raised grain of the paper catches. The grain lies still under all dabs. */
class SpriteRendererCharcoal : public SpriteRendererTextured_Spill
{
public:
    SpriteRendererCharcoal (const SpriteSheetList&, const SxImageAlphaByte* canvas, float canvasTextureScale,
                            const SxPoint& canvasOffset, const SxImageRgbaBytes* referenceImage, float spill);

    String baseFragmentShader() const override;

protected:
    void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) override;

private:
    const SxPoint canvasOffset;
};
