#pragma once

#include "dormant/gpu/chain/SxGpuStageGroup.h"

/** Comes near a Gaussian with one or two box blurs, picked by the sigma. */
class SxGpuGaussianBlur : public SxGpuStageGroup
{
public:
    virtual void initWithSigma (float sigma, int passes, bool alphaAware);

    /** Replaces the members; the group keeps its input and its targets. */
    virtual void setSigma (float sigma, int passes);

    void setInputTexture (GLuint texture, int textureIndex) override;

    /** How many pixels away a pixel can still change another. */
    static int reach (float sigma, int passes);

private:
    bool isAlphaAware = false;
    GLuint inputTexture = 0;

    void addBlurs (float halfSigma, int passes);

    template <class Blur>
    Blur& appendFixedBlur (int passes);
    void append (SxGpuTextureSource&);
};
