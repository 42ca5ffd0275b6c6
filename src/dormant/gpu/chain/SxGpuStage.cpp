#include "dormant/gpu/chain/SxGpuStage.h"

#include "dormant/gpu/gl/ProgramCache.h"
#include "framework/core/SharedHelpers.h"

namespace
{
bool hasArea (const SxGpuSize& size) { return size.x >= 1 && size.y >= 1; }
}

void SxGpuStage::initWithFragmentShader (const String& fragmentSource)
{
    initWithShaders (sxGpuDefaultVertexText, fragmentSource);
}

void SxGpuStage::initWithShaders (const String& vertexSource, const String& fragmentSource)
{
    const ScopedGLContext context;
    SxGpuTextureSource::init();
    renderingSuspended = false;
    inputRotation = noRotation;
    backgroundColor = {};
    program = createProgram (vertexSource, fragmentSource);

    if (! program->isLinked())
        bindAttributes();

    ensureProgramLinked();
}

std::shared_ptr<SxShaderProgram> SxGpuStage::createProgram (const String& vertexSource, const String& fragmentSource)
{
    return acquireProgram ({}, vertexSource, fragmentSource);
}

std::shared_ptr<SxShaderProgram> SxGpuStage::acquireProgram (const String& keyPrefix, const String& vertexSource,
                                                             const String& fragmentSource)
{
    if (programKey.isEmpty())
        programKey = stripClassPrefix (typeid (*this).name());

    if (! useProgramCache)
        return std::make_shared<SxShaderProgram> (vertexSource, fragmentSource);

    return ProgramCache::getInstance().acquire (keyPrefix + programKey, vertexSource, fragmentSource,
                                                checkCachedProgramSource);
}

void SxGpuStage::bindAttributes() { addQuadAttributes (*program); }

void SxGpuStage::releaseOutputs()
{
    SxGpuTextureSource::releaseOutputs();
    destroyFramebuffer();
    deleteProgram();
}

void SxGpuStage::deleteOutputTexture()
{
    SxGpuTextureSource::deleteOutputTexture();
    sideImages.clear();
}

void SxGpuStage::setBackgroundColor (float red, float green, float blue, float alpha)
{
    backgroundColor = { red, green, blue, alpha };
}

void SxGpuStage::setSizeUniform (const SxGpuSize& value, const String& name)
{
    uniforms.setFloats (name, { value.x, value.y });
}

void SxGpuStage::setSideImage (const String& sampler, int unit, PixelView view, GLint filter)
{
    sideImages[sampler] = { unit, view, filter, {} };
}

void SxGpuStage::setGuideImage (const String& sampler, int unit, PixelView view, GLint filter)
{
    setSideImage (sampler, unit, view, filter);
    guideSize = gpuSize (view.width, view.height);
}

void SxGpuStage::setTilePlace (const SxGpuPlace& place)
{
    tilePlace = place;
    SxGpuTextureSource::setTilePlace (place);
}

SxGpuSize SxGpuStage::getPictureSize() const
{
    return hasArea (tilePlace.wholeSize) ? tilePlace.wholeSize : framebufferSize();
}

SxPoint SxGpuStage::getGuideRatio() const
{
    const auto picture = getPictureSize();
    const auto guide = hasArea (guidePlace.wholeSize) ? guidePlace.wholeSize : guideSize;
    return hasArea (picture) ? SxPoint (guide.x / picture.x, guide.y / picture.y) : SxPoint();
}

SxPoint SxGpuStage::rotateTexturePoint (const SxPoint& point, int turn) const
{
    switch (turn)
    {
        case rotateCounterClockwise: return { 1 - point.y, point.x };
        case rotateClockwise: return { point.y, 1 - point.x };
        case flipVertical: return { point.x, 1 - point.y };
        case flipHorizontal: return { 1 - point.x, point.y };
        case transpose: return { point.y, point.x };
        default: return point;
    }
}

void SxGpuStage::setInputSize (const SxGpuSize& size, int)
{
    if (renderingSuspended || (size.x == inputTextureSize.x && size.y == inputTextureSize.y))
        return;

    inputTextureSize = size;
    recreateFramebuffer();
}

void SxGpuStage::setRenderSize (const SxGpuSize& size)
{
    if (size.x != 0 || size.y != 0)
        inputTextureSize = size;
}

void SxGpuStage::setRenderTarget (GlFramebuffer newFramebuffer, GlTexture texture, const SxGpuSize& size)
{
    framebuffer = std::move (newFramebuffer);
    outputTexture = std::move (texture);
    inputTextureSize = gpuSize ((int) size.x, (int) size.y);
}

void SxGpuStage::createFramebuffer (const SxGpuSize& size)
{
    glActiveTexture (GL_TEXTURE0 + framebufferUnit);
    framebuffer = makeFramebuffer (outputTexture.get(), (int) size.x, (int) size.y);
}

void SxGpuStage::recreateFramebuffer()
{
    const ScopedGLContext context;
    destroyFramebuffer();
    createFramebufferIfNeeded();
}

void SxGpuStage::createFramebufferIfNeeded()
{
    if (! hasArea (inputTextureSize) || ! outputTexture)
        return;

    const auto size = framebufferSize();

    if (! framebuffer)
    {
        createFramebuffer (size);
        setupForSize (size);
    }

    drawInto (framebuffer.get(), (int) size.x, (int) size.y);
}

void SxGpuStage::renderFrame()
{
    const ScopedGLContext context;
    renderToTexture (quadVertices, quadTextureCoordinates (inputRotation), inputTexture);
    glFinish();
    passFrameOn();
}

void SxGpuStage::renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture)
{
    const ScopedGLContext context;

    if (beginRender())
        drawPass (vertices, textureCoordinates, sourceTexture);
}

bool SxGpuStage::beginRender()
{
    if (renderingSuspended || program == nullptr)
        return false;

    createFramebufferIfNeeded();

    for (auto& [sampler, side] : sideImages)
    {
        glActiveTexture (GL_TEXTURE0 + (GLenum) side.unit);
        side.texture = makeTexture (side.view, side.filter);
        uniforms.setTexture (sampler, side.unit, side.texture.get());
    }

    setSizeUniform (framebufferSize(), "tileSize");
    setSizeUniform (tilePlace.origin, "tileOrigin");
    setSizeUniform (getPictureSize(), "pictureSize");
    setSizeUniform (guideSize, "guideSize");
    setSizeUniform (guidePlace.origin, "guideOrigin");
    setSizeUniform (getGuideRatio(), "guideRatio");
    return (bool) framebuffer;
}

void SxGpuStage::drawPass (const float* vertices, const float* textureCoordinates, GLuint sourceTexture)
{
    uniforms.setTexture ("u_source", inputUnit, sourceTexture);
    applyUniforms(); // a program that is not linked raises the error that fails the chain's read-back
    clearFramebuffer (backgroundColor);

    if (program->isLinked())
        drawQuad (vertices, textureCoordinates);
}

void SxGpuStage::passFrameOn()
{
    for (auto& target : targets)
    {
        if (target.sink == skippedTarget)
            continue;

        target.sink->setInputSize (resultSize(), target.textureIndex);
        target.sink->renderFrame();
    }
}

void SxGpuStage::finishFrames()
{
    for (auto& target : targets)
        target.sink->finishFrames();
}

bool SxGpuStage::readResult (void* pixels)
{
    const ScopedGLContext context;
    const auto size = framebufferSize();
    prepareFramebuffer();

    return framebuffer && program != nullptr && program->isLinked()
           && readFramebuffer ((int) size.x, (int) size.y, pixels);
}

const uint8* SxGpuStage::readBackPixels (int* bytesPerRow)
{
    const auto size = framebufferSize();
    *bytesPerRow = (int) size.x * 4;
    readBackBuffer.malloc ((size_t) *bytesPerRow * (size_t) size.y);
    renderingSuspended = readBackBuffer != nullptr && readResult (readBackBuffer);
    return renderingSuspended ? readBackBuffer.get() : nullptr;
}

void SxGpuStage::releaseReadBackPixels()
{
    readBackBuffer.free();
    renderingSuspended = false;
}

bool SxGpuStage::readBackInto (SxImageRgbaBytes* image)
{
    const auto size = framebufferSize();
    return image->getNumPixels() >= (size_t) size.x * (size_t) size.y && readResult (image->pixels);
}
