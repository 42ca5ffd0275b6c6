#pragma once

#include "dormant/gpu/chain/SxGpuWindowStage.h"

/** A filter whose fragment shader is handed the coordinates of the eight neighbours, as in NineTaps.glsl. */
class SxGpuNineTapStage : public SxGpuWindowStage
{
public:
    void initWithFragmentShader (const String& fragmentSource) override
    {
        initWithShaders (sxGpuNineTapVertexText, fragmentSource);
    }

    // After either, neither follows the input's size any more.
    void setTexelWidth (float value) { fixTexelSize (value, "texelWidth"); }
    void setTexelHeight (float value) { fixTexelSize (value, "texelHeight"); }

protected:
    void setupForSize (const SxGpuSize& size) override
    {
        if (! hasFixedTexelSize)
            SxGpuWindowStage::setupForSize (size);
    }

private:
    bool hasFixedTexelSize = false;

    void fixTexelSize (float value, const String& name)
    {
        hasFixedTexelSize = true;
        setFloatUniform (value, name);
    }
};
