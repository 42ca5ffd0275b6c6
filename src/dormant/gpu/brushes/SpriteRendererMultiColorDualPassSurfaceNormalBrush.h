#pragma once

#include "dormant/gpu/brushes/SpriteRendererMultiColorSurfaceNormalBrush.h"

/** Keeps colour and relief apart, so that the paint of all dabs is lit as one surface, with shadows. Each drawing call
    draws the dabs unlit, then their normals and, for shadows, their heights.

    For a lit picture: draw with `begin` and without `finish`, then uploadColourRegion and composePasses. From then on a
    call with `finish` gives back lit paint too. A target that is drawn in tiles stays unlit. Without a normal sheet the
    dab pictures serve as normal maps. */
class SpriteRendererMultiColorDualPassSurfaceNormalBrush : public SpriteRendererMultiColorSurfaceNormalBrush
{
public:
    using SpriteRendererMultiColorSurfaceNormalBrush::SpriteRendererMultiColorSurfaceNormalBrush;

    /** Without a normal sheet. */
    SpriteRendererMultiColorDualPassSurfaceNormalBrush (const SpriteSheetList&, const SxImageAlphaByte* canvas,
                                                        float canvasTextureScale,
                                                        const SxImageRgbaBytes* referenceImage,
                                                        std::unique_ptr<SpriteSheet> fadeSheet, float spill,
                                                        const BrushLight&);

    /** Makes the paint of that rectangle, which is cut to the target, the colour to be lit; all for an unset one. It is
        the sequence's own paint: of the target only a part is premultiplied. */
    virtual void uploadColourRegion (const SxImageRgbaBytes& target, SxRect&);

    /** Writes the lit paint over the whole target. */
    virtual void composePasses (SxImageRgbaBytes& target);

    void releaseGlResources() override;
    String fragmentShader() const override;
    virtual String normalPassFragmentShader() const;

    float softenSurfaceNormals = 0; // a radius in pixels
    float dampenSurfaceNormals = 0; // 0 to 1
    float canvasNormalStrength = 1; // exponent of the canvas's share in the relief
    float specularStrength = 0, shininess = 8;
    float castShadowStrength = 0, aoStrength = 0; // before the sequence begins
    float shadowSoftness = 0.5f, shadowScale = 1, reliefStrength = 0.2f;
    float heightCrown = 0; // how far a dab's height falls towards its rim
    float depthFusion = 0; // how far the dabs of a stroke melt into one another

protected:
    void setupExtraTextures (const SxImageRgbaBytes& target, bool begin, SpriteLocationMap&) override;
    void drawFurtherPasses (const Sprites&, SpriteLocationMap&) override;
    void readBack (SxImageRgbaBytes& target, SxRect dirtyRect) override;

    virtual void drawNormalPass (const Sprites&);
    virtual void drawHeightPass (const Sprites&);

    // What the last two passes read; a subclass can put something between.
    virtual GLuint colourSourceTexture() const { return colourTarget.texture.get(); }
    virtual GLuint normalSourceTexture() const { return normalTarget.texture.get(); }
    virtual GLuint heightSourceTexture() const { return heightTarget.texture.get(); }
    virtual float reliefDepthGain() const { return 1; }
    virtual float castShadowStrengthValue() const { return castShadowStrength; }
    virtual GLuint reliefGuideTexture() const { return 0; } // its red tells how far those two values count
    virtual float singleDabReliefFusion() const { return 0; }

    bool isShadowPassActive() const { return castShadowStrength > 0.001f || aoStrength > 0.001f; }
    bool renderShadowAndOcclusion();

    /** @param convertOnReadBack  whether the colour is divided by its alpha */
    void compositeLighting (SxImageRgbaBytes& target, bool withShadows, bool convertOnReadBack);

    /** A fragment shader in the form that suits the sheets. */
    String withSheetVariant (const char* text) const;

    FramebufferTarget colourTarget; // in the byte order of a raster
    FramebufferTarget normalTarget, heightTarget;
    FramebufferTarget shadowTarget; // red: cast shadow, green: ambient occlusion

private:
    void takeColour (const SxRect&);
    void eraseRelief (const Sprites&, SpriteLocationMap&);
    void addFusion (SxGpuUniforms&) const;
    void addGuide (SxGpuUniforms&, int unit, const FramebufferTarget& drawnInto) const;
    float getReliefAzimuth() const { return 0.25f - light.azimuth; }

    std::unique_ptr<SxShaderProgram> normalPassProgram, heightPassProgram;
    FramebufferTarget compositeTarget, readbackTarget;
    bool hasBeenLit = false; // in this sequence
};
