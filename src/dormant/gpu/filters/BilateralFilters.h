#pragma once

#include "dormant/gpu/chain/SxGpuRepeatWindowStage.h"
#include "dormant/gpu/chain/SxGpuTwinWindowStage.h"

// Blurs that keep edges: a tap counts less the more it differs from the centre. The blur multiplier spreads the taps.

/** How far apart two colour values may lie for a strength, of 1 for the whole range. */
constexpr float rangeSigmaFor (float strength) { return strength * 0.09f + 0.005f; }

/** Down, then across. The result is opaque. */
class SxGpuBilateralFilter : public SxGpuTwinWindowStage
{
public:
    void init() override;
    void setRadius (float radius) { setFloatUniformOfBoth (std::trunc (radius), "radius"); }
    void setRangeSigma (float strength) { setFloatUniformOfBoth (rangeSigmaFor (strength), "range_sigma"); }
    void setBlurMultiply (float multiplier) { setFloatUniformOfBoth (multiplier, "blurMultiply"); }
};

/** Over a square of 26 x 26 taps, whatever the radius. The result is opaque. */
class SxGpuSinglePassBilateralFilter : public SxGpuRepeatWindowStage
{
public:
    static constexpr float outermostTap = 12.5f;

    void init() override { initWithWindow (sxGpuBilateralSquareText); }
    void setRadius (float radius) { setFloatUniform (std::trunc (radius), "radius"); }
    virtual void setRangeSigma (float strength) { rangeSigma = rangeSigmaFor (strength); }
    void setBlurMultiply (float multiplier) { blurMultiply = multiplier; }

protected:
    void initWithWindow (const char* shader);
    void preparePass (int) override { scalePass (1, 1); }
    void scalePass (float spreadFactor, float rangeFactor);

private:
    float rangeSigma = rangeSigmaFor (0), blurMultiply = 1;
};

/** Compares alphas in place of colours, keeps the alpha, and never lightens. */
class SxGpuBilateralEdgeFilter : public SxGpuSinglePassBilateralFilter
{
public:
    void init() override { initWithWindow (sxGpuBilateralEdgeText); }
};

/** Every other pass reaches further. */
class SxGpuCartoonBilateralFilter : public SxGpuSinglePassBilateralFilter
{
protected:
    void preparePass (int pass) override { scalePass (pass % 2 == 1 ? 1.25f : 1.0f, 1); }
};

/** The same for the first half of the passes; the others are half as wide and half as tolerant. */
class SxGpuMireloBilateralFilter : public SxGpuCartoonBilateralFilter
{
protected:
    void preparePass (int pass) override;
};
