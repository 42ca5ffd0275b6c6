#pragma once

#include "dormant/gpu/chain/SxGpuWindowStage.h"
#include "framework/image/SxImageRgbaFloat.h"

/** Moves the input away from a blurred copy of it, which is borrowed and stretched over it. */
class SxGpuContrast : public SxGpuStage
{
public:
    void init() override
    {
        initWithFragmentShader (fragmentShader (sxGpuDetailContrastText));
        setIntensity (0);
    }

    virtual void setSourceImage (const SxRgbaPixel* pixels, int width, int height)
    {
        setGuideImage ("srcImageTexture", 3, { pixels, width, height });
    }
    virtual void setIntensity (float intensity) { setFloatUniform (intensity, "intensity"); }
};

/** Scales the colours about the middle grey, at first by 2. */
class SxGpuContrastFilter : public SxGpuStage
{
public:
    void init() override
    {
        initWithFragmentShader (fragmentShader (sxGpuContrastText));
        setContrast (2);
    }

    void setContrast (float factor) { setFloatUniform (factor, "contrast"); }
};

/** Each amount changes nothing at 0. At -1 there is no colour, or no contrast, left; a positive gamma lightens. */
class SxGpuSaturateContrastGamma : public SxGpuWindowStage
{
public:
    void init() override
    {
        initWithFragmentShader (fragmentShader (sxGpuSaturateContrastGammaText, ColorFunctions::with));
        setConversionWeights ({ 0, 0.2125f, 0.7154f, 0.0721f });
        setSaturation (0);
        setContrast (0);
        setGamma (0);
    }

    /** What each channel adds to the grey. */
    virtual void setConversionWeights (const SxRgbaFloatPixel& weights)
    {
        uniforms.setFloats ("CONVERSION_MATRIX", { weights.red, weights.green, weights.blue });
    }
    virtual void setSaturation (float amount) { setFloatUniform (amount, "saturateAmount"); }
    virtual void setContrast (float amount) { setFloatUniform (amount + 1, "contrastAmount"); }
    virtual void setGamma (float amount) { setFloatUniform (amount + 1, "gammaAmount"); }
};

/** By itself a copy. All conversions of one class share their program. */
class SxGpuColorConversion : public SxGpuStage
{
public:
    SxGpuColorConversion() { useProgramCache = true; }
    void init() override { initWithFragmentShader (fragmentShader (sxGpuPassThroughText)); }
};

/** Into the bytes alpha, 2.55 L, a + 128 and b + 128. */
class SxGpuRGBToLabColorConversion : public SxGpuColorConversion
{
public:
    void init() override { initWithFragmentShader (fragmentShader (sxGpuRgbToLabText)); }
};

class SxGpuLabToRGBColorConversion : public SxGpuColorConversion
{
public:
    void init() override { initWithFragmentShader (fragmentShader (sxGpuLabToRgbText)); }
};
