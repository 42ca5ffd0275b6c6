#include "dormant/gpu/gl/GlCalls.h"

#include "framework/image/ResampleMode.h"

GlTexture makeTexture (GLint filter)
{
    GLuint id = 0;
    glGenTextures (1, &id);
    glBindTexture (GL_TEXTURE_2D, id);
    glTexParameteri (GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri (GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri (GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri (GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return GlTexture (id);
}

GlTexture makeTexture (PixelView view, GLint filter)
{
    auto texture = makeTexture (filter);
    const int longest = getMaxTextureSize();

    if (jmax (view.width, view.height) <= longest)
    {
        uploadTexture (texture.get(), view);
        return texture;
    }

    SxImageRgbaBytes reduced (view.width, view.height);
    std::copy_n (static_cast<const SxRgbaPixel*> (view.pixels), reduced.getNumPixels(), reduced.pixels);
    reduced.resize (jmin (view.width, longest), jmin (view.height, longest), ResampleMode::areaAverage);
    uploadTexture (texture.get(), reduced);
    return texture;
}

void uploadTexture (GLuint texture, PixelView view)
{
    glBindTexture (GL_TEXTURE_2D, texture);
    glTexImage2D (GL_TEXTURE_2D, 0, GL_RGBA, view.width, view.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, view.pixels);
}

void bindTexture (int unit, GLuint texture)
{
    glActiveTexture (GL_TEXTURE0 + (GLenum) unit);
    glBindTexture (GL_TEXTURE_2D, texture);
}

GlFramebuffer makeFramebuffer (GLuint texture, int width, int height)
{
    GLuint id = 0;
    glGenFramebuffers (1, &id);
    glBindFramebuffer (GL_FRAMEBUFFER, id);
    uploadTexture (texture, { nullptr, width, height });
    glFramebufferTexture2D (GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    return GlFramebuffer (id);
}

void createClearedRenderTarget (GlFramebuffer& framebuffer, GlTexture& texture, float width, float height)
{
    texture = makeTexture();
    framebuffer = makeFramebuffer (texture.get(), (int) width, (int) height);
    clearFramebuffer();
    glBindFramebuffer (GL_FRAMEBUFFER, 0);
}

void drawInto (GLuint framebuffer, int width, int height)
{
    glBindFramebuffer (GL_FRAMEBUFFER, framebuffer);
    glViewport (0, 0, width, height);
}

void clearFramebuffer (const std::array<float, 4>& colour)
{
    glClearColor (colour[0], colour[1], colour[2], colour[3]);
    glClear (GL_COLOR_BUFFER_BIT);
}

const float* quadTextureCoordinates (int turn)
{
    static constexpr float tables[][8] = { { 0, 0, 1, 0, 0, 1, 1, 1 }, { 1, 0, 1, 1, 0, 0, 0, 1 },
                                           { 0, 1, 0, 0, 1, 1, 1, 0 }, { 0, 1, 1, 1, 0, 0, 1, 0 },
                                           { 1, 0, 0, 0, 1, 1, 0, 1 }, { 0, 0, 0, 1, 1, 0, 1, 1 } };

    return tables[isPositiveAndBelow (turn, (int) std::size (tables)) ? turn : noRotation];
}

ScopedAttributeArray::ScopedAttributeArray (GLuint attribute, const float* pairs)
    : index (attribute)
{
    glEnableVertexAttribArray (index);
    glVertexAttribPointer (index, 2, GL_FLOAT, GL_FALSE, 0, pairs);
}

void drawQuad (const float* vertices, const float* textureCoordinates)
{
    const ScopedAttributeArray positions (positionAttribute, vertices);
    const ScopedAttributeArray coordinates (texCoordAttribute, textureCoordinates);
    glDrawArrays (GL_TRIANGLE_STRIP, 0, 4);
}

bool takeGlErrors()
{
    constexpr int kindsOfError = 8; // a lost context would answer for ever
    int taken = 0;

    while (taken < kindsOfError && glGetError() != GL_NO_ERROR)
        ++taken;

    return taken > 0;
}

bool readFramebuffer (int width, int height, void* pixels)
{
    if (! SxGpuOpenGLESContext::getInstance().isCurrent() || takeGlErrors()
        || glCheckFramebufferStatus (GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        return false;

    glPixelStorei (GL_PACK_ALIGNMENT, 4);
    glReadPixels (0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    return ! takeGlErrors();
}
