#pragma once

#include "dormant/gpu/chain/SxGpuTwinStage.h"

/** A separable filter: ("u_stepX", "u_stepY") is one texel down in the first pass and one across in the second. */
class SxGpuTwinWindowStage : public SxGpuTwinStage
{
public:
    /** How often the two passes run, each time on the result of the last; at least once. */
    virtual void setPassCount (int passes) { passCount = passes; }

    void renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture) override;

protected:
    void initBothPasses (const String& vertexSource, const String& fragmentSource);
    void setupForSize (const SxGpuSize&) override;

private:
    int passCount = 1;
};
