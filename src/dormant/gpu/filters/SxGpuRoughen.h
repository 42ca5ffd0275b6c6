#pragma once

#include "dormant/gpu/chain/SxGpuWindowStage.h"

/** Cuts a blurred mark where it passes a noise picture of the input's size, by one of the shaders on Roughen.glsl. */
class SxGpuRoughen : public SxGpuWindowStage
{
public:
    static constexpr auto noiseSampler = "noiseMapSource";
    static constexpr int noiseUnit = 4;

    void setup (const SxGpuShaderTemplate& body, float seed)
    {
        const auto text = fragmentShader (body);
        useProgramCache = checkCachedProgramSource = true;
        programKey = "SxGpuRoughen" + String (text.hashCode64()); // several of them stand in one chain
        initWithFragmentShader (text);
        setFloatUniform (seed + 1, "seed");
        setFloatUniform (1, "scale");
    }
};
