#include "dormant/gpu/chain/SxGpuTwinStage.h"

#include "dormant/gpu/gl/ProgramCache.h"

void SxGpuTwinStage::initWithStageShaders (const String& firstVertex, const String& firstFragment,
                                           const String& secondVertex, const String& secondFragment)
{
    const ScopedGLContext context;
    SxGpuStage::initWithShaders (firstVertex, firstFragment);

    // Each pass sends its own values, so one program can serve both.
    const bool isSame = firstVertex == secondVertex && firstFragment == secondFragment;
    secondProgram = isSame ? program : createSecondProgram (secondVertex, secondFragment);

    if (! secondProgram->isLinked())
        addQuadAttributes (*secondProgram);

    ensureSecondProgramLinked();
}

void SxGpuTwinStage::initWithShaders (const String& firstFragment, const String& secondFragment)
{
    initWithStageShaders (sxGpuDefaultVertexText, firstFragment, sxGpuDefaultVertexText, secondFragment);
}

std::shared_ptr<SxShaderProgram> SxGpuTwinStage::createSecondProgram (const String& vertexSource,
                                                                      const String& fragmentSource)
{
    return acquireProgram ("secondProgram", vertexSource, fragmentSource);
}

void SxGpuTwinStage::setSecondSizeUniform (const SxGpuSize& value, const String& name)
{
    secondUniforms.setFloats (name, { value.x, value.y });
}

void SxGpuTwinStage::setFloatUniformOfBoth (float value, const String& name)
{
    setFloatUniform (value, name);
    setSecondFloatUniform (value, name);
}

void SxGpuTwinStage::renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture)
{
    const ScopedGLContext context;

    if (! beginRender())
        return;

    drawPass (vertices, textureCoordinates, sourceTexture);

    glBindFramebuffer (GL_FRAMEBUFFER, secondFramebuffer.get());
    secondUniforms.setTexture ("u_source", secondInputUnit, outputTexture.get());
    applySecondUniforms();
    clearFramebuffer();

    if (secondProgram->isLinked())
        drawQuad (vertices);
}

void SxGpuTwinStage::releaseOutputs()
{
    SxGpuStage::releaseOutputs();
    deleteSecondProgram();
}

void SxGpuTwinStage::createOutputTexture()
{
    const ScopedGLContext context;
    SxGpuStage::createOutputTexture();
    secondOutputTexture = makeTexture();
}

void SxGpuTwinStage::deleteOutputTexture()
{
    SxGpuStage::deleteOutputTexture();
    secondOutputTexture.reset();
}

void SxGpuTwinStage::passTextureToTarget (SxGpuTextureSink* target, int textureIndex)
{
    target->setInputTexture (secondOutputTexture.get(), textureIndex);
}

void SxGpuTwinStage::createFramebuffer (const SxGpuSize& size)
{
    SxGpuStage::createFramebuffer (size);
    secondFramebuffer = makeFramebuffer (secondOutputTexture.get(), (int) size.x, (int) size.y);
}

void SxGpuTwinStage::destroyFramebuffer()
{
    SxGpuStage::destroyFramebuffer();
    secondFramebuffer.reset();
}
