#pragma once

#include "dormant/gpu/chain/SxGpuTwinWindowStage.h"

// Separable blurs of a few taps. The alpha-aware forms weigh each tap by its alpha and keep the centre's.

/** A box of any radius up to 12, whose program is written for it. */
class SxGpuBoxBlur : public SxGpuTwinWindowStage
{
public:
    static constexpr float largestRadius = 12;

    virtual void init (float radius, float spread, int passes, bool alphaAware);

    // For the texts of the next init.
    virtual void setRadius (float newRadius) { radius = newRadius; }
    virtual void setSpread (float newSpread) { spread = newSpread; }

    virtual String vertexShaderText() const;
    virtual String fragmentShaderText() const;

    /** How many pixels away a pixel can still change another. */
    static int reach (float radius, float spread, int passes);

private:
    float radius = 0, spread = 1;
    bool isAlphaAware = false;
};

/** The centre and one tap on each side. */
class SxGpuFractionalBoxBlurFilter : public SxGpuTwinWindowStage
{
public:
    virtual void init (bool alphaAware);
    virtual void setBlurSize (float texels) { setFloatUniformOfBoth (texels, "blurSize"); }
};

/** A box of radius 4, whose taps can be spread. */
class SxGpuBox4BlurFilter : public SxGpuTwinWindowStage
{
public:
    virtual void init (bool alphaAware) { initWithPairs (2, alphaAware); }
    virtual void setBlurSpread (float spread) { setFloatUniformOfBoth (spread, "blurSpread"); }

protected:
    void initWithPairs (int tapPairs, bool alphaAware);
};

class SxGpuBox8BlurFilter : public SxGpuBox4BlurFilter
{
public:
    void init (bool alphaAware) override { initWithPairs (4, alphaAware); }
};

class SxGpuBox12BlurFilter : public SxGpuBox4BlurFilter
{
public:
    void init (bool alphaAware) override { initWithPairs (6, alphaAware); }
};
