#pragma once

#include "dormant/gpu/chain/SxGpuRepeatWindowStage.h"
#include "framework/image/SxImageRgbaFloat.h"

/** Averages along the lines into which a field of tensors bends a direction. The field is borrowed and stretched over
    the input; red, green and blue are a, b and c of the tensor [[a, b], [b, c]]. The result is opaque. */
class SxGpuStreamlineFilter : public SxGpuRepeatWindowStage
{
public:
    /** Each pixel's step for that direction: x in alpha and y in red, times 64 and around 128. */
    virtual SxRef<SxImageRgbaBytes> makeDirectionImage (float degrees) const;

    static int reach (float amplitude, float gaussPrec);

protected:
    void setupWalk (const char* shader, const SxImageRgbaFloat*, float amplitude, float gaussPrec,
                    float leastLoopBound);
    void preparePass (int pass) override;

    float degreesPerPass = 0;

private:
    const SxImageRgbaFloat* tensors = nullptr;
    GlTexture directionTexture;
};

/** Adds to its input the mean over a full turn of directions, one for each pass, of the walks through a borrowed source
    picture, whose alpha scales their length. */
class SxGpuAnisotropic : public SxGpuStreamlineFilter
{
public:
    virtual void setup (const SxImageRgbaFloat* tensors, float amplitude, float stepLength, float angleStep,
                        float gaussPrec);
    virtual void setSourceImage (const SxRgbaPixel* pixels, int width, int height)
    {
        setSideImage ("srcImageTexture", 3, { pixels, width, height });
    }
};

/** One walk through the input, for the horizontal direction, with every step turned by the start angle in radians. */
class SxGpuAnisotropicSinglePass : public SxGpuStreamlineFilter
{
public:
    virtual void setup (const SxImageRgbaFloat* tensors, float amplitude, float stepLength, float gaussPrec,
                        float startAngle);
};
