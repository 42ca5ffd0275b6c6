#pragma once

#include "dormant/gpu/gl/GlCalls.h"
#include "dormant/gpu/gl/SxGpuUniforms.h"
#include "framework/core/SxRect.h"

// Between rasters (alpha, red, green, blue; straight) and the framebuffers that dabs are drawn into (red, green, blue,
// alpha; premultiplied). The caller holds the context; where GL fails, a raster stays as it is.

/** Leaves the framebuffer bound. */
void createFramebufferTexture (GlFramebuffer&, GlTexture&, int width, int height);

/** A framebuffer with its texture that is kept from one call to the next. */
struct FramebufferTarget
{
    /** Binds it, with a viewport of its size. One of another size is made anew, and is transparent. False, and empty,
        when that cannot be done. */
    bool ensure (int width, int height);
    void release() { *this = {}; }

    void bind() const { drawInto (framebuffer.get(), width, height); }
    explicit operator bool() const { return (bool) framebuffer; }

    GlFramebuffer framebuffer;
    GlTexture texture;
    int width = 0, height = 0;
};

/** Covers the viewport with a fragment shader whose program is shared under that name. False when it does not link. */
bool drawFullScreenPass (const char* name, const char* fragmentText, const SxGpuUniforms&);

/** The texture, which is made of the picture's bytes when there is none yet; 0 without both. */
GLuint uploadOnce (GlTexture&, const SxImageRgbaBytes* picture);

void uploadImageToFramebuffer (GLuint framebuffer, const SxImageRgbaBytes&);
void uploadImageRectToFramebuffer (GLuint framebuffer, const SxImageRgbaBytes&, const SxRect&);

/** @param framebuffer  of the raster's size, to work in */
void drawTextureIntoImage (GLuint texture, SxImageRgbaBytes&, GLuint framebuffer);
void readTextureToImage (GLuint texture, SxImageRgbaBytes&);

/** Covers the viewport with the texture, premultiplied as it is but in the byte order of a raster. */
void drawTextureInRasterOrder (GLuint texture);
void readTextureToImagePremultiplied (GLuint texture, SxImageRgbaBytes&);

enum class ChannelOrder
{
    asInFramebuffer,
    asInRaster
};

/** Copies a rectangle of the bound framebuffer, which lies within both, to the same place in the raster. */
void readFramebufferRect (const SxRect&, SxImageRgbaBytes&, ChannelOrder);

/** The whole pixels of the picture that the rectangle touches, or kUnsetRect. The argument is cut to them too. */
SxRect clipRectToImage (SxRect&, int width, int height);

/** A rectangle of whole pixels as a raster of its own. */
SxRef<SxImageRgbaBytes> cutOut (const SxImageRgbaBytes&, const SxRect&);
