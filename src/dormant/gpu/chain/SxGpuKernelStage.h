#pragma once

#include "dormant/gpu/chain/SxGpuNineTapStage.h"

/** A 3 x 3 convolution of all four channels. It draws transparent black until it has a kernel. */
class SxGpuKernelStage : public SxGpuNineTapStage
{
public:
    void init() override
    {
        initWithFragmentShader (sxGpuConvolutionText);
        setConvolutionMatrix ({});
    }

    /** The top row from left to right, then the other two. */
    void setConvolutionMatrix (const std::array<float, 9>& kernel)
    {
        uniforms.setFloats ("convolutionMatrix", { kernel.begin(), kernel.end() });
    }
};
