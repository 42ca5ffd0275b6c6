#include "dormant/gpu/chain/SxGpuRepeatWindowStage.h"

void SxGpuRepeatWindowStage::initWithShadersAndPassCount (const String& vertexSource, const String& fragmentSource,
                                                          int passes)
{
    initWithShaders (vertexSource, fragmentSource);
    passCount = passes;
    currentPass = 0;
}

void SxGpuRepeatWindowStage::renderToTexture (const float* vertices, const float* textureCoordinates,
                                              GLuint sourceTexture)
{
    const ScopedGLContext context;

    if (! beginRender())
        return;

    for (int pass = 0; pass < jmax (passCount, 1); ++pass)
    {
        currentPass = pass;
        prepareFramebuffer();
        setIntegerUniform (pass, "filterPass");
        preparePass (pass);

        if (pass == 0)
            drawPass (vertices, textureCoordinates, sourceTexture);
        else // the input has been turned already
            drawPass (vertices, quadTextureCoordinates(), (pass % 2 == 1 ? outputTexture : secondTexture).get());

        glFinish();
    }
}

const uint8* SxGpuRepeatWindowStage::readBackPixels (int* bytesPerRow)
{
    auto* pixels = SxGpuStage::readBackPixels (bytesPerRow);
    renderingSuspended = false;
    return pixels;
}

void SxGpuRepeatWindowStage::createOutputTexture()
{
    const ScopedGLContext context;
    glActiveTexture (GL_TEXTURE0 + framebufferUnit);
    outputTexture = makeTexture (passTextureFilter);
    secondTexture = makeTexture (passTextureFilter);
}

void SxGpuRepeatWindowStage::deleteOutputTexture()
{
    SxGpuStage::deleteOutputTexture();
    secondTexture.reset();
}

void SxGpuRepeatWindowStage::createFramebuffer (const SxGpuSize& size)
{
    SxGpuStage::createFramebuffer (size);
    secondFramebuffer = makeFramebuffer (secondTexture.get(), (int) size.x, (int) size.y);
}

void SxGpuRepeatWindowStage::destroyFramebuffer()
{
    SxGpuStage::destroyFramebuffer();
    secondFramebuffer.reset();
}

void SxGpuRepeatWindowStage::bindSecondFramebuffer()
{
    createFramebufferIfNeeded();
    glBindFramebuffer (GL_FRAMEBUFFER, secondFramebuffer.get());
}

void SxGpuRepeatWindowStage::prepareFramebuffer()
{
    if (currentPass % 2 == 1)
        bindSecondFramebuffer();
    else
        createFramebufferIfNeeded();
}
