#pragma once

#include "dormant/gpu/chain/SxGpuStage.h"

/** A filter that looks around its pixel: its program is told "texelWidth" and "texelHeight". */
class SxGpuWindowStage : public SxGpuStage
{
public:
    virtual void setStrength (float value) { setFloatUniform (value, "strength"); }

protected:
    void setupForSize (const SxGpuSize& size) override
    {
        setFloatUniform (1 / size.x, "texelWidth");
        setFloatUniform (1 / size.y, "texelHeight");
    }
};
