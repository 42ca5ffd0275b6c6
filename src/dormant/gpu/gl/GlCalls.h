#pragma once

#include "dormant/gpu/gl/GlHandle.h"
#include "framework/image/SxImageRgbaBytes.h"

// The few sequences of GL calls that everything here is made of. The caller holds the context. Those that make or fill
// a texture leave it bound on the active unit.

/** Borrowed pixels, as they are uploaded: the first row becomes texture row 0, and alpha its first channel. */
struct PixelView
{
    PixelView() = default;
    PixelView (const void* pixelsToUse, int w, int h)
        : pixels (pixelsToUse)
        , width (w)
        , height (h)
    {
    }
    PixelView (const SxImageRgbaBytes& image)
        : PixelView (image.pixels, image.width, image.height)
    {
    }

    const void* pixels = nullptr;
    int width = 0, height = 0;
};

/** A texture without storage that is clamped at its edges. */
GlTexture makeTexture (GLint filter = GL_LINEAR);

/** Pixels that are too long for a texture are reduced until they fit; texture coordinates do not show it. */
GlTexture makeTexture (PixelView, GLint filter = GL_LINEAR);

/** Gives the texture storage of that size; without pixels its content is undefined. */
void uploadTexture (GLuint texture, PixelView);
void bindTexture (int unit, GLuint texture);

/** Gives the texture storage of that size and leaves a new framebuffer bound that draws into it. */
GlFramebuffer makeFramebuffer (GLuint texture, int width, int height);

/** A texture, cleared to transparent black, and the framebuffer that draws into it. No framebuffer is left bound. */
void createClearedRenderTarget (GlFramebuffer& framebuffer, GlTexture& texture, float width, float height);

void drawInto (GLuint framebuffer, int width, int height);
void clearFramebuffer (const std::array<float, 4>& colour = {});

/** Which corner of a texture goes to which corner of the picture drawn from it. */
enum SxGpuTurn
{
    noRotation,
    rotateCounterClockwise,
    rotateClockwise,
    flipVertical,
    flipHorizontal,
    transpose
};

constexpr bool exchangesAxes (int turn)
{
    return turn == rotateCounterClockwise || turn == rotateClockwise || turn == transpose;
}

/** A triangle strip over the whole viewport. */
inline constexpr float quadVertices[8] = { -1, -1, 1, -1, -1, 1, 1, 1 };

/** Texture coordinates for its four vertices; those of noRotation for an unknown turn. */
const float* quadTextureCoordinates (int turn = noRotation);

/** The attribute indices of every program that draws such a quad. */
constexpr GLuint positionAttribute = 0, texCoordAttribute = 1, secondTexCoordAttribute = 2;

/** Feeds an attribute from pairs of floats while it lives. */
class ScopedAttributeArray
{
public:
    ScopedAttributeArray (GLuint attribute, const float* pairs);
    ~ScopedAttributeArray() { glDisableVertexAttribArray (index); }

private:
    const GLuint index;

    JUCE_DECLARE_NON_COPYABLE (ScopedAttributeArray)
};

/** Draws with the current program. */
void drawQuad (const float* vertices = quadVertices, const float* textureCoordinates = quadTextureCoordinates());

/** Forgets GL's errors, and tells whether there were any. */
bool takeGlErrors();

/** Reads the bound framebuffer from its origin. False, with the pixels untouched, when the thread has no context, the
    framebuffer is incomplete, or a GL call has failed since the errors were last taken: then it holds no picture. */
bool readFramebuffer (int width, int height, void* pixels);
