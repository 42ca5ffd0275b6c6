#pragma once

#include "dormant/gpu/chain/SxGpuWindowStage.h"

/** Runs its program several times, back and forth between two textures, and tells it the "filterPass".

    A read-back gives the last pass. Targets hold the first texture: after an even number of passes they see the last
    but one. */
class SxGpuRepeatWindowStage : public SxGpuWindowStage
{
public:
    int passCount = 0; // one pass is always drawn

    virtual void initWithShadersAndPassCount (const String& vertexSource, const String& fragmentSource, int passes);
    virtual void setPassCount (int passes) { passCount = passes; }

    void renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture) override;
    void createOutputTexture() override;
    void deleteOutputTexture() override;

    /** Does not suspend the rendering. */
    const uint8* readBackPixels (int* bytesPerRow) override;

protected:
    GLint passTextureFilter = GL_LINEAR;

    /** For values that change from pass to pass. */
    virtual void preparePass (int pass) {}

    virtual void bindSecondFramebuffer();
    void createFramebuffer (const SxGpuSize&) override;
    void destroyFramebuffer() override;
    void prepareFramebuffer() override;

private:
    GlTexture secondTexture;
    GlFramebuffer secondFramebuffer;
    int currentPass = 0; // being drawn, or drawn last
};
