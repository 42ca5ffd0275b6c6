#pragma once

#include "dormant/gpu/chain/SxGpuTextureSource.h"
#include "dormant/gpu/gl/ShaderStore.h"
#include "dormant/gpu/gl/SxGpuUniforms.h"

/** A filter: draws its input through one program into a texture of the input's size.

    Construct it, set how it shares its program, initialise it, set its values, link it with addTarget. Every value
    goes into the uniform store, which is sent with each render. */
class SxGpuStage : public SxGpuTextureSource
{
public:
    bool useProgramCache = false;
    bool checkCachedProgramSource = false; // take a cached program only when it was made of the same texts
    String programKey;                     // empty: the name of the class

    virtual void initWithFragmentShader (const String& fragmentSource);
    virtual void initWithShaders (const String& vertexSource, const String& fragmentSource);
    const SxShaderProgram* getProgram() const { return program.get(); }

    virtual void setBackgroundColor (float red, float green, float blue, float alpha);
    virtual void setIntegerUniform (int value, const String& name) { uniforms.setInteger (name, value); }
    virtual void setFloatUniform (float value, const String& name) { uniforms.setFloat (name, value); }
    virtual void setSizeUniform (const SxGpuSize& value, const String& name);
    SxGpuUniforms& getUniforms() { return uniforms; }

    /** A further picture for the program to read. Its pixels are borrowed, and uploaded for every render. */
    void setSideImage (const String& sampler, int unit, PixelView, GLint filter = GL_LINEAR);

    /** A side image of any size, which guideCoord in Tile.glsl stretches over the picture. */
    void setGuideImage (const String& sampler, int unit, PixelView, GLint filter = GL_LINEAR);

    /** For a guide image that is only a tile of the guide. */
    void setGuidePlace (const SxGpuPlace& place) { guidePlace = place; }

    /** Takes over a framebuffer and the texture it draws into. */
    virtual void setRenderTarget (GlFramebuffer, GlTexture, const SxGpuSize&);

    virtual void renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture);

    /** Lets the targets render from the last frame. */
    virtual void passFrameOn();

    virtual SxGpuSize framebufferSize() const { return inputTextureSize; }
    virtual SxGpuSize resultSize() const { return inputTextureSize; }
    virtual SxGpuSize sizeForSlot (const SxGpuSize& size, int textureIndex) const { return size; }
    virtual SxPoint rotateTexturePoint (const SxPoint&, int turn) const;

    void renderFrame() override;
    void setInputTexture (GLuint texture, int) override { inputTexture = texture; }
    void setInputSize (const SxGpuSize&, int textureIndex) override;
    void setInputRotation (int turn, int) override { inputRotation = turn; }
    void finishFrames() override;
    void setTilePlace (const SxGpuPlace&) override;
    void releaseOutputs() override;
    void deleteOutputTexture() override;
    void setRenderSize (const SxGpuSize&) override;

    /** Until the pixels are released, the stage ignores frames and sizes. */
    const uint8* readBackPixels (int* bytesPerRow) override;
    void releaseReadBackPixels() override;
    bool readBackInto (SxImageRgbaBytes*) override;

protected:
    static constexpr int framebufferUnit = 1, inputUnit = 2, secondInputUnit = 3;

    GLuint inputTexture = 0;
    GlFramebuffer framebuffer;
    std::shared_ptr<SxShaderProgram> program;
    SxGpuUniforms uniforms;
    std::array<float, 4> backgroundColor {};
    int inputRotation = noRotation;
    bool renderingSuspended = false;
    SxGpuSize guideSize; // of the guide's texture
    SxGpuPlace tilePlace;

    virtual std::shared_ptr<SxShaderProgram> createProgram (const String& vertexSource, const String& fragmentSource);
    std::shared_ptr<SxShaderProgram> acquireProgram (const String& keyPrefix, const String& vertexSource,
                                                     const String& fragmentSource);
    virtual void bindAttributes();
    virtual bool ensureProgramLinked() { return program->isLinked() || program->link(); }
    virtual void deleteProgram() { program.reset(); }

    /** Called whenever the framebuffer has been made for a size. */
    virtual void setupForSize (const SxGpuSize&) {}
    virtual void createFramebuffer (const SxGpuSize&);
    virtual void destroyFramebuffer() { framebuffer.reset(); }
    virtual void recreateFramebuffer();

    /** Also makes it the one that is drawn into. Does nothing while the input has no size. */
    virtual void createFramebufferIfNeeded();

    /** Binds the framebuffer that holds the result. */
    virtual void prepareFramebuffer() { createFramebufferIfNeeded(); }

    virtual void applyUniforms() { uniforms.applyTo (*program); }

    /** Binds the framebuffer and uploads the side images; false when there is nothing to draw into or with. */
    bool beginRender();

    /** One draw of the program into the bound framebuffer. */
    void drawPass (const float* vertices, const float* textureCoordinates, GLuint sourceTexture);

    /** The size of the whole guide over that of the whole picture. */
    SxPoint getGuideRatio() const;

private:
    struct SideImage
    {
        int unit = 0;
        PixelView view;
        GLint filter = GL_LINEAR;
        GlTexture texture;
    };

    std::map<String, SideImage> sideImages;
    SxGpuPlace guidePlace;
    HeapBlock<uint8> readBackBuffer;

    SxGpuSize getPictureSize() const;
    bool readResult (void* pixels);
};
