#pragma once

#include "dormant/gpu/chain/SxGpuTwinWindowStage.h"
#include "dormant/gpu/chain/SxGpuWindowStage.h"

// In this order the three turn a picture into the direction of its edges, which the flow filters follow.

/** The gradient at twice its angle, in red and green around 128. */
class SxGpuGetTensors : public SxGpuWindowStage
{
public:
    void init() override { initWithShaders (sxGpuFourNeighboursVertexText, fragmentShader (sxGpuGetTensorsText)); }
};

/** Seven taps, the spread apart. */
class SxGpuBlurTensors : public SxGpuTwinWindowStage
{
public:
    void init() override
    {
        initBothPasses (sxGpuSevenTapVertexText, fragmentShader (sxGpuBlurTensorsText));
        setBlurSpread (1);
    }

    virtual void setBlurSpread (float texels) { setFloatUniformOfBoth (texels, "blurSpread"); }
};

/** The unit vector along the edge: x = red - blue, y = green - alpha. All bytes are 0 where there is none. */
class SxGpuGetTensorsAngle : public SxGpuWindowStage
{
public:
    void init() override
    {
        useProgramCache = true;
        initWithFragmentShader (fragmentShader (sxGpuTensorsAngleText));
    }
};
