#pragma once

#include "dormant/gpu/chain/SxGpuStageGroup.h"
#include "dormant/gpu/chain/SxGpuStage.h"

/** Adds to the input its difference from a Gaussian blur of itself. */
class SxGpuUnsharpMaskGroup : public SxGpuStageGroup
{
public:
    static int reach (float radius);

protected:
    /** Returns the member that does the adding. */
    SxGpuStage& addMembers (float radius, const String& programKey, const char* shader);
};

class SxGpuUnsharpMaskFilter : public SxGpuUnsharpMaskGroup
{
public:
    virtual void init (float radius, float intensity);
};

class SxGpuUnsharpMaskChannelFilter : public SxGpuUnsharpMaskGroup
{
public:
    virtual void init (float radius, float intensityRed, float intensityGreen, float intensityBlue);
};
