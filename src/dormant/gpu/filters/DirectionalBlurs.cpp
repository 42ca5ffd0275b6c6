#include "dormant/gpu/filters/DirectionalBlurs.h"

#include "dormant/gpu/tiles/Tiles.h"

void SxGpuMotionBlur::init (float length, int mode)
{
    const auto& body = mode == 1   ? sxGpuMotionForwardText
                       : mode == 2 ? sxGpuMotionBackwardText
                       : mode == 3 ? sxGpuMotionFadingText
                                   : sxGpuMotionEvenText;

    initWithFragmentShader (withLoopLength (fragmentShader (body, ColorFunctions::with), twoDecimals (length)));
    setAngle (0);
    setPassCount (1);
}

void SxGpuMotionBlur::setAngle (float angle)
{
    setFloatUniformOfBoth (std::cos (-angle), "cosa");
    setFloatUniformOfBoth (std::sin (-angle), "sina");
    setFloatUniformOfBoth (-angle, "angle");
}

int SxGpuMotionBlur::reach (float length) { return reachInPixels (length, 2); }

void SxGpuMotionBlur::setupForSize (const SxGpuSize& size)
{
    setFloatUniformOfBoth (1 / size.x, "u_stepX");
    setFloatUniformOfBoth (1 / size.y, "u_stepY");
}

void SxGpuAngledBlur::init()
{
    initBothPasses (sxGpuAngledVertexText, fragmentShader (sxGpuAngledBlurText));
    setAngle (0);
    setBlurSpread (1);
    setPassCount (1);
}

void SxGpuAngledBlur::setupForSize (const SxGpuSize& size)
{
    const SxGpuSize texel (1 / size.x, 1 / size.y);
    setFloatUniformOfBoth (texel.x, "u_stepX");
    setFloatUniformOfBoth (0, "u_stepY");
    setSizeUniform (texel, "texelSize");
    setSecondSizeUniform (texel, "texelSize");
}

void SxGpuFiveTapBlur::init()
{
    initBothPasses (sxGpuFiveTapVertexText, fragmentShader (sxGpuFiveTapText));
    setBlurSize (1);
}
