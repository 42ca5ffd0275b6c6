#include "dormant/gpu/filters/UnsharpMasks.h"

#include "dormant/gpu/chain/SxGpuTwoSourceStage.h"
#include "dormant/gpu/filters/SxGpuGaussianBlur.h"

constexpr int blurPasses = 2;

int SxGpuUnsharpMaskGroup::reach (float radius) { return SxGpuGaussianBlur::reach (radius, blurPasses); }

SxGpuStage& SxGpuUnsharpMaskGroup::addMembers (float radius, const String& programKey, const char* shader)
{
    auto& blur = addFilter (std::make_unique<SxGpuGaussianBlur>());

    if (programKeyPrefix.isNotEmpty())
        blur.programKeyPrefix = programKeyPrefix + "SxGpuGaussianBlur";

    blur.initWithSigma (radius, blurPasses, false);

    auto& adder = addFilter (std::make_unique<SxGpuTwoSourceStage>());
    adder.useProgramCache = true;
    adder.programKey = programKey;
    adder.initWithFragmentShader (fragmentShader (shader));

    blur.addTargetAtIndex (&adder, 1);
    entryStages = { &blur, &adder };
    exitStage = skippedEntryStage = &adder;
    return adder;
}

void SxGpuUnsharpMaskFilter::init (float radius, float intensity)
{
    addMembers (radius, "UnsharpMaskFilter", sxGpuUnsharpAllText).setFloatUniform (intensity, "intensity");
}

void SxGpuUnsharpMaskChannelFilter::init (float radius, float intensityRed, float intensityGreen, float intensityBlue)
{
    auto& adder = addMembers (radius, "UnsharpMaskChannelFilter", sxGpuUnsharpChannelsText);
    adder.setFloatUniform (intensityRed, "intensityRed");
    adder.setFloatUniform (intensityGreen, "intensityGreen");
    adder.setFloatUniform (intensityBlue, "intensityBlue");
}
