#include "dormant/gpu/sprites/Framebuffers.h"

#include "dormant/gpu/gl/ProgramCache.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "dormant/gpu/tiles/Tiles.h"

namespace
{
// Textures are made on the first, so that those which a program reads stay bound.
constexpr int scratchUnit = 0, transferUnit = 1;

bool transfer (const char* name, const char* fragmentText, GLuint texture)
{
    SxGpuUniforms uniforms;
    uniforms.setTexture ("u_source", transferUnit, texture);
    return drawFullScreenPass (name, fragmentText, uniforms);
}
} // namespace

void createFramebufferTexture (GlFramebuffer& framebuffer, GlTexture& texture, int width, int height)
{
    glActiveTexture (GL_TEXTURE0 + scratchUnit);
    texture = makeTexture();
    framebuffer = makeFramebuffer (texture.get(), width, height);
}

bool FramebufferTarget::ensure (int newWidth, int newHeight)
{
    if (! framebuffer || newWidth != width || newHeight != height)
    {
        release();

        if (jmin (newWidth, newHeight) > 0 && jmax (newWidth, newHeight) <= getMaxTextureSize())
            createFramebufferTexture (framebuffer, texture, newWidth, newHeight);

        if (! framebuffer || glCheckFramebufferStatus (GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        {
            release();
            return false;
        }

        width = newWidth;
        height = newHeight;
        clearFramebuffer();
    }

    bind();
    return true;
}

bool drawFullScreenPass (const char* name, const char* fragmentText, const SxGpuUniforms& uniforms)
{
    const auto program =
        ProgramCache::getInstance().acquireForQuads (name, sxGpuDefaultVertexText, fragmentShader (fragmentText));

    if (! program->isLinked())
        return false;

    glDisable (GL_BLEND);
    uniforms.applyTo (*program);
    drawQuad();
    return true;
}

GLuint uploadOnce (GlTexture& texture, const SxImageRgbaBytes* picture)
{
    if (! texture && picture != nullptr)
    {
        glActiveTexture (GL_TEXTURE0 + scratchUnit);
        texture = makeTexture (*picture);
    }

    return texture.get();
}

void uploadImageToFramebuffer (GLuint framebuffer, const SxImageRgbaBytes& image)
{
    GlTexture bytes;
    drawInto (framebuffer, image.width, image.height);
    clearFramebuffer();
    transfer ("PremultiplyingUpload", sxGpuPremultiplyingUploadText, uploadOnce (bytes, &image));
}

void uploadImageRectToFramebuffer (GLuint framebuffer, const SxImageRgbaBytes& image, const SxRect& rect)
{
    uploadImageToFramebuffer (framebuffer, *cutOut (image, rect));
}

void drawTextureIntoImage (GLuint texture, SxImageRgbaBytes& image, GLuint framebuffer)
{
    drawInto (framebuffer, image.width, image.height);

    if (transfer ("StraightReadBack", sxGpuStraightReadBackText, texture))
        readFramebuffer (image.width, image.height, image.pixels);

    glBindFramebuffer (GL_FRAMEBUFFER, 0);
}

void readTextureToImage (GLuint texture, SxImageRgbaBytes& image)
{
    if (FramebufferTarget scratch; scratch.ensure (image.width, image.height))
        drawTextureIntoImage (texture, image, scratch.framebuffer.get());
}

void drawTextureInRasterOrder (GLuint texture)
{
    transfer ("PremultipliedReadBack", sxGpuPremultipliedReadBackText, texture);
}

void readTextureToImagePremultiplied (GLuint texture, SxImageRgbaBytes& image)
{
    FramebufferTarget scratch;

    if (scratch.ensure (image.width, image.height)
        && transfer ("PremultipliedReadBack", sxGpuPremultipliedReadBackText, texture))
        readFramebuffer (image.width, image.height, image.pixels);
}

void readFramebufferRect (const SxRect& rect, SxImageRgbaBytes& image, ChannelOrder order)
{
    if (rect == kUnsetRect || takeGlErrors())
        return;

    SxImageRgbaBytes part ((int) (rect.right - rect.left + 1), (int) (rect.bottom - rect.top + 1));
    glReadPixels ((int) rect.left, (int) rect.top, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE, part.pixels);

    if (takeGlErrors())
        return;

    if (order == ChannelOrder::asInRaster)
        part.convertRgbaToArgbOrder();

    for (int y = 0; y < part.height; ++y)
        std::copy_n (part.getRowPointer (y), part.width, image.getRowPointer ((int) rect.top + y) + (int) rect.left);
}

SxRect clipRectToImage (SxRect& rect, int width, int height)
{
    const auto holdsPixels = [&rect] { return rect.left <= rect.right && rect.top <= rect.bottom; };

    if (! holdsPixels() || width < 1 || height < 1)
        return kUnsetRect;

    rect = { jmax (0.0f, std::floor (rect.left)), jmax (0.0f, std::floor (rect.top)),
             jmin (width - 1.0f, std::ceil (rect.right)), jmin (height - 1.0f, std::ceil (rect.bottom)) };
    return holdsPixels() ? rect : kUnsetRect;
}

SxRef<SxImageRgbaBytes> cutOut (const SxImageRgbaBytes& image, const SxRect& rect)
{
    auto part = makeRef<SxImageRgbaBytes> ((int) (rect.right - rect.left + 1), (int) (rect.bottom - rect.top + 1));
    copyPartOf (image, (int) rect.left, (int) rect.top, *part);
    return part;
}
