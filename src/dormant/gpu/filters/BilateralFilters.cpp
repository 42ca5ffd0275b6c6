#include "dormant/gpu/filters/BilateralFilters.h"

void SxGpuBilateralFilter::init()
{
    initWithFragmentShader (fragmentShader (sxGpuBilateralLineText));
    setRadius (5);
    setRangeSigma (0);
    setBlurMultiply (1);
}

void SxGpuSinglePassBilateralFilter::initWithWindow (const char* shader)
{
    initWithShadersAndPassCount (sxGpuDefaultVertexText, fragmentShader (shader), 1);
    setRadius (5);
}

void SxGpuSinglePassBilateralFilter::scalePass (float spreadFactor, float rangeFactor)
{
    setFloatUniform (spreadFactor * blurMultiply, "blurMultiply");
    setFloatUniform (rangeFactor * rangeSigma, "range_sigma");
}

void SxGpuMireloBilateralFilter::preparePass (int pass)
{
    if (pass >= jmax (1, passCount / 2))
        scalePass (0.5f, 0.5f);
    else
        SxGpuCartoonBilateralFilter::preparePass (pass);
}
