#pragma once

#include "dormant/gpu/tiles/SxGpuTileChain.h"

/** Blends the input with a borrowed source picture, which is stretched over it. By itself it draws opaque blue. */
class SxGpuComposite : public SxGpuStage
{
public:
    void init() override { initWithBlend (sxGpuPlainCompositeText); }

    /** 0 until it is set. */
    virtual void setStrength (float strength) { setFloatUniform (strength, "strength"); }
    virtual void setSourceImage (const SxImageRgbaBytes* image) { setGuideImage ("srcImageTexture", 3, *image); }

protected:
    void initWithBlend (const char* shader)
    {
        initWithFragmentShader (fragmentShader (shader));
        setStrength (0);
    }
};

class SxGpuOverlay : public SxGpuComposite
{
public:
    void init() override { initWithBlend (sxGpuOverlayText); }
};

class SxGpuOverlayMultiply : public SxGpuComposite
{
public:
    void init() override { initWithBlend (sxGpuOverlayMultiplyText); }
};

class SxGpuLightenMode : public SxGpuComposite
{
public:
    void init() override { initWithBlend (sxGpuLightenText); }
};

class SxGpuVividLightColorBurn : public SxGpuComposite
{
public:
    void init() override { initWithBlend (sxGpuVividLightColorBurnText); }
};

/** Keeps the input where a borrowed mask, times the strength, is full, and shows the source where it is 0. */
class SxGpuMaskBlend : public SxGpuComposite
{
public:
    void init() override { initWithBlend (sxGpuMaskBlendText); }
    virtual void setMask (const SxImageAlphaByte* newMask) { mask = newMask; }

    void renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture) override
    {
        const auto greys = greysUnderTile (*mask, tilePlace, framebufferSize());
        setSideImage ("maskImageTexture", 4, *greys);
        SxGpuComposite::renderToTexture (vertices, textureCoordinates, sourceTexture);
    }

private:
    const SxImageAlphaByte* mask = nullptr;
};

/** Tints the input with the source's colours and keeps its lightness. */
class SxGpuRavelleComposite : public SxGpuComposite
{
public:
    /** Any mode but 0 leaves it without a program, and its read-back fails. */
    virtual void initWithMode (int mode)
    {
        if (mode == 0)
            initWithBlend (sxGpuRavelleTintText);
    }
};
