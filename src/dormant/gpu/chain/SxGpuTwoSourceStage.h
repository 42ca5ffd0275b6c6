#pragma once

#include "dormant/gpu/chain/SxGpuStage.h"

/** A filter with two inputs, "u_source" and "u_source2". The first source that adds it gets the first, which alone
    decides the size. It renders whenever a source says so and does not wait for the other one. */
class SxGpuTwoSourceStage : public SxGpuStage
{
public:
    void initWithFragmentShader (const String& fragmentSource) override;
    void initWithShaders (const String& vertexSource, const String& fragmentSource) override;

    int freeInputSlot() override { return hasFirstInput ? 1 : 0; }
    void setInputTexture (GLuint texture, int textureIndex) override;
    void setInputSize (const SxGpuSize&, int textureIndex) override;
    void setInputRotation (int turn, int textureIndex) override;
    SxGpuSize sizeForSlot (const SxGpuSize&, int textureIndex) const override;
    void renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture) override;

private:
    int secondInputRotation = noRotation;
    bool hasFirstInput = false;

    void bindAttributes() override;
};
