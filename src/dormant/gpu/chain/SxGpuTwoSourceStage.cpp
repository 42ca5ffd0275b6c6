#include "dormant/gpu/chain/SxGpuTwoSourceStage.h"

void SxGpuTwoSourceStage::initWithFragmentShader (const String& fragmentSource)
{
    initWithShaders (sxGpuTwoSourceVertexText, fragmentSource);
}

void SxGpuTwoSourceStage::initWithShaders (const String& vertexSource, const String& fragmentSource)
{
    SxGpuStage::initWithShaders (vertexSource, fragmentSource);
    secondInputRotation = noRotation;
    hasFirstInput = false;
}

void SxGpuTwoSourceStage::bindAttributes()
{
    SxGpuStage::bindAttributes();
    program->addAttribute ("a_texCoord2");
}

void SxGpuTwoSourceStage::setInputTexture (GLuint texture, int textureIndex)
{
    if (textureIndex != 0)
        return uniforms.setTexture ("u_source2", secondInputUnit, texture);

    inputTexture = texture;
    hasFirstInput = true;
}

void SxGpuTwoSourceStage::setInputSize (const SxGpuSize& size, int textureIndex)
{
    if (textureIndex != 0)
        return;

    SxGpuStage::setInputSize (size, textureIndex);

    if (size.x == 0 && size.y == 0)
        hasFirstInput = false;
}

void SxGpuTwoSourceStage::setInputRotation (int turn, int textureIndex)
{
    (textureIndex == 0 ? inputRotation : secondInputRotation) = turn;
}

SxGpuSize SxGpuTwoSourceStage::sizeForSlot (const SxGpuSize& size, int textureIndex) const
{
    return exchangesAxes (textureIndex == 0 ? inputRotation : secondInputRotation) ? SxGpuSize (size.y, size.x) : size;
}

void SxGpuTwoSourceStage::renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture)
{
    const ScopedGLContext context;
    const ScopedAttributeArray second (secondTexCoordAttribute, quadTextureCoordinates (secondInputRotation));
    SxGpuStage::renderToTexture (vertices, textureCoordinates, sourceTexture);
}
