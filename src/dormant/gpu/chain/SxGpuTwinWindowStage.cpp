#include "dormant/gpu/chain/SxGpuTwinWindowStage.h"

void SxGpuTwinWindowStage::initBothPasses (const String& vertexSource, const String& fragmentSource)
{
    initWithStageShaders (vertexSource, fragmentSource, vertexSource, fragmentSource);
}

void SxGpuTwinWindowStage::setupForSize (const SxGpuSize& size)
{
    const bool isTurned = exchangesAxes (inputRotation);
    setFloatUniform (isTurned ? 1 / size.y : 0, "u_stepX");
    setFloatUniform (isTurned ? 0 : 1 / size.y, "u_stepY");
    setSecondFloatUniform (1 / size.x, "u_stepX");
    setSecondFloatUniform (0, "u_stepY");
}

void SxGpuTwinWindowStage::renderToTexture (const float* vertices, const float* textureCoordinates,
                                            GLuint sourceTexture)
{
    const ScopedGLContext context;
    SxGpuTwinStage::renderToTexture (vertices, textureCoordinates, sourceTexture);

    if (passCount < 2)
        return;

    // The first run has turned the input; the steps of the others are those of an upright picture.
    const auto turn = std::exchange (inputRotation, noRotation);
    setupForSize (framebufferSize());

    for (int pass = 1; pass < passCount; ++pass)
        SxGpuTwinStage::renderToTexture (vertices, quadTextureCoordinates(), secondOutputTexture.get());

    inputRotation = turn;
    setupForSize (framebufferSize());
}
