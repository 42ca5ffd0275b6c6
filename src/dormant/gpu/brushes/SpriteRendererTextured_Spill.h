#pragma once

#include "dormant/gpu/brushes/SpriteRendererTextured.h"

/** The light on the relief of paint. */
struct BrushLight
{
    float azimuth = 0;   // in turns
    float elevation = 0; // in quarter turns
    float depth = 0;     // how strong the relief is, 0 to 1
    SxRgbaPixel colour { 255, 255, 255, 255 };
};

/** Keeps paint from spilling: a dab fades where its colour is lighter or darker than a reference picture. On a canvas
    the dab's own shape is also lit as a relief. */
class SpriteRendererTextured_Spill : public SpriteRendererTextured
{
public:
    /** The reference is borrowed and stretched over the target; without one nothing fades. */
    SpriteRendererTextured_Spill (const SpriteSheetList&, const SxImageAlphaByte* canvas, float canvasTextureScale,
                                  const SxImageRgbaBytes* referenceImage, float spill, const BrushLight&);

    void releaseGlResources() override;
    String baseFragmentShader() const override;

    float lightAdjuster = 1, shadowAdjuster = 1; // scale what the light adds and what the shade takes

protected:
    void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) override;
    void prepareTile (const SxRect& tile) override { currentTile = tile; }

    /** Otherwise it lies under the target pixel by pixel. */
    virtual bool stretchesReference() const { return true; }

    /** Of the light, when it comes from those angles. */
    SxGpuUniforms getLightUniforms (float azimuth, float elevation) const;

    const BrushLight light;

private:
    void addReference (SxGpuUniforms&);

    const SxImageRgbaBytes* const referenceImage;
    const float spill;
    SxRect currentTile; // while tiles are drawn
    GlTexture referenceTexture;
};
