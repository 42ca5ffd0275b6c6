#pragma once

#include "dormant/gpu/chain/SxGpuStage.h"

/** A filter of two passes, each with its own program and uniform store. Targets and read-backs see the second. */
class SxGpuTwinStage : public SxGpuStage
{
public:
    virtual void initWithStageShaders (const String& firstVertex, const String& firstFragment,
                                       const String& secondVertex, const String& secondFragment);

    /** Here both texts are fragment shaders. */
    void initWithShaders (const String& firstFragment, const String& secondFragment) override;

    /** The same shader for both passes. */
    void initWithFragmentShader (const String& fragmentSource) override
    {
        initWithShaders (fragmentSource, fragmentSource);
    }

    virtual void setSecondIntegerUniform (int value, const String& name) { secondUniforms.setInteger (name, value); }
    virtual void setSecondFloatUniform (float value, const String& name) { secondUniforms.setFloat (name, value); }
    virtual void setSecondSizeUniform (const SxGpuSize& value, const String& name);
    void setFloatUniformOfBoth (float value, const String& name);

    void renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture) override;
    void releaseOutputs() override;
    void createOutputTexture() override;
    void deleteOutputTexture() override;
    void passTextureToTarget (SxGpuTextureSink*, int textureIndex) override;

protected:
    GlTexture secondOutputTexture;

    virtual std::shared_ptr<SxShaderProgram> createSecondProgram (const String& vertexSource,
                                                                  const String& fragmentSource);
    virtual bool ensureSecondProgramLinked() { return secondProgram->isLinked() || secondProgram->link(); }
    virtual void deleteSecondProgram() { secondProgram.reset(); }
    virtual void applySecondUniforms() { secondUniforms.applyTo (*secondProgram); }

    void createFramebuffer (const SxGpuSize&) override;
    void destroyFramebuffer() override;
    void prepareFramebuffer() override { glBindFramebuffer (GL_FRAMEBUFFER, secondFramebuffer.get()); }

private:
    GlFramebuffer secondFramebuffer;
    std::shared_ptr<SxShaderProgram> secondProgram;
    SxGpuUniforms secondUniforms;
};
