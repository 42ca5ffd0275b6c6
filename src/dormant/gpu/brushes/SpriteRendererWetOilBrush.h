#pragma once

#include "dormant/gpu/brushes/SpriteRendererMultiColorDualPassSurfaceNormalBrush.h"

/** Paints into wet oil. A dab picks up the paint under it; and before the picture is lit, colour bleeds along a
    direction field, fingers pull it across that, and the relief melts and is dragged with it. The fingers follow a
    picture of stripes, or the pattern that the brush itself has left. Without a direction field nothing flows. */
class SpriteRendererWetOilBrush : public SpriteRendererMultiColorDualPassSurfaceNormalBrush
{
public:
    using SpriteRendererMultiColorDualPassSurfaceNormalBrush::SpriteRendererMultiColorDualPassSurfaceNormalBrush;

    /** The direction at a pixel is (red - blue, green - alpha). */
    void setTensorField (SxRef<SxImageRgbaBytes> field, float bleed);

    /** Its red tells how clear the direction is, its green where an edge stops the paint. */
    void setGatingImage (SxRef<SxImageRgbaBytes> picture) { gating = { std::move (picture) }; }
    void setStripeImage (SxRef<SxImageRgbaBytes> picture) { stripes = { std::move (picture) }; }

    void setCrossBleed (float crossBleed, float streak);
    void setPatternBoosts (float participation, float reach, float overlapRelaxation);
    void setReliefAmount (float amount) { reliefAmount = amount; }

    void composePasses (SxImageRgbaBytes& target) override;
    void releaseGlResources() override;
    String fragmentShader() const override;
    void afterSpriteHook (Sprite*, SpriteLocationMap&) override;

    // The caller of these two holds the context.

    /** Copies that part of the bound framebuffer into what the dabs pick up. */
    void captureWetCanvasRegion (SxRect);

    /** Melts and drags a texture of normals or heights into a target that gets that size. */
    bool runReliefPass (GLuint field, FramebufferTarget&, int width, int height, float amount, bool isNormalMap);

    float wetness = 0;             // how much a dab picks up; it can bring more in its third option
    bool captureWetCanvas = false; // keeps what is picked up fresh for such dabs
    int captureInterval = 1;       // dabs until it is refreshed
    float bleedInvSigma = 0;       // how sharply other colours are kept from bleeding in
    float reliefDrag = 0, furrow = 0;
    bool usesBrushPattern = false;
    float patternWidth = 0.5f;

protected:
    void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) override;
    void drawFurtherPasses (const Sprites&, SpriteLocationMap&) override;

    GLuint colourSourceTexture() const override;
    GLuint normalSourceTexture() const override;
    GLuint heightSourceTexture() const override;

private:
    using Base = SpriteRendererMultiColorDualPassSurfaceNormalBrush;

    struct Guide
    {
        GLuint upload() { return uploadOnce (texture, image.get()); }

        SxRef<SxImageRgbaBytes> image;
        GlTexture texture;
    };

    /** The textures that the flow passes of the latest composition have made; 0 for one that did not run. */
    struct Flowed
    {
        GLuint colour = 0, normals = 0, heights = 0;
    };

    void drawPatternPass (const Sprites&);
    SxGpuUniforms getFlowUniforms (int width, int height);
    void setPatternUniforms (SxGpuUniforms&) const;
    void runColourPass (const char* name, const char* fragmentText, FramebufferTarget&);
    void runBleedPass();
    void runCrossBleedPass();
    void runReliefPasses();

    Guide tensors, gating, stripes;
    float bleed = 0, crossBleed = 0, streak = 0, reliefAmount = 0;
    float patternParticipationBoost = 0, patternReachBoost = 0, patternOverlapRelaxation = 0;

    FramebufferTarget wetCanvas; // only its texture serves
    int dabsSinceCapture = 0;
    SxRect drawnSinceCapture = kUnsetRect;

    std::unique_ptr<SxShaderProgram> patternProgram;
    FramebufferTarget patternTarget, bleedTarget, crossBleedTarget, reliefNormalTarget, reliefHeightTarget;
    Flowed flowed;
};
