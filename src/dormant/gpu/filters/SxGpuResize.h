#pragma once

#include "dormant/gpu/chain/SxGpuStage.h"

/** Stretches borrowed pixels over the size of its input, which it does not read. */
class SxGpuResize : public SxGpuStage
{
public:
    void init() override { initWithFragmentShader (fragmentShader (sxGpuResizeText)); }

    /** Bilinear, but type 2 enlarges with hard pixels. */
    virtual void setSource (const SxRgbaPixel* pixels, int width, int height, int type)
    {
        source = { pixels, width, height };
        guideSize = gpuSize (width, height);
        resizeType = type;
    }

    void renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture) override
    {
        const bool hasHardPixels = resizeType == 2 && getGuideRatio().x < 1;
        setGuideImage ("srcImageTexture", 3, source, hasHardPixels ? GL_NEAREST : GL_LINEAR);
        SxGpuStage::renderToTexture (vertices, textureCoordinates, sourceTexture);
    }

private:
    PixelView source;
    int resizeType = 0;
};
