#pragma once

#include "dormant/gpu/chain/SxGpuRepeatWindowStage.h"
#include "framework/image/SxImageAlphaByte.h"

/** Averages along the directions that SxGpuGetTensorsAngle has found: as many steps each way as the length says, each
    of docScale pixels. The tensors are stretched over the input. */
class SxGpuFlowFilter : public SxGpuRepeatWindowStage
{
public:
    /** How many pixels away a pixel can still change another. */
    static int reach (float length, float docScale, int passes);

protected:
    void setupFlow (const SxGpuShaderTemplate&, const SxImageRgbaBytes& tensors, float length, float docScale,
                    int passes);
};

/** Borrows the tensors. */
class SxGpuAnisotropicSmooth : public SxGpuFlowFilter
{
public:
    virtual void setup (const SxImageRgbaBytes* tensors, float length, float docScale)
    {
        setupFlow (sxGpuFlowSmoothText, *tensors, length, docScale, passCount);
    }
};

/** Borrows the tensors. */
class SxGpuEdgeFlow : public SxGpuFlowFilter
{
public:
    virtual void setup (const SxImageRgbaBytes* tensors, float length, int passes, float docScale)
    {
        setupFlow (sxGpuFlowSmoothText, *tensors, length, docScale, passes);
    }
};

/** Leaves out what lies on the edges or differs by much more than sigma. It keeps copies of both pictures. */
class SxGpuEdgeFlowEdgeAware : public SxGpuFlowFilter
{
public:
    virtual void setup (const SxImageRgbaBytes* tensors, const SxImageAlphaByte* edges, float length, float sigma,
                        float docScale);

    void renderToTexture (const float* vertices, const float* textureCoordinates, GLuint sourceTexture) override;

private:
    SxRef<SxImageRgbaBytes> tensorCopy;
    SxRef<SxImageAlphaByte> edgeCopy;
};
