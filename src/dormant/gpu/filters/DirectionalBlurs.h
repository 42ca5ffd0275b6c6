#pragma once

#include "dormant/gpu/chain/SxGpuTwinWindowStage.h"

// Angles are radians from the x axis towards the y axis, which points down.

/** Smears along a line, in both of its passes. */
class SxGpuMotionBlur : public SxGpuTwinWindowStage
{
public:
    /** Mode 1 takes the pixels ahead, 2 those behind, 3 both with falling weights, any other both alike. */
    virtual void init (float length, int mode);
    virtual void setAngle (float);

    static int reach (float length);

protected:
    void setupForSize (const SxGpuSize&) override;
};

/** Nine equal taps along a line, in both of its passes. */
class SxGpuAngledBlur : public SxGpuTwinWindowStage
{
public:
    void init() override;
    void setAngle (float angle) { setFloatUniformOfBoth (-angle, "angle"); }
    void setBlurSpread (float spread) { setFloatUniformOfBoth (spread, "blurSpread"); }

protected:
    void setupForSize (const SxGpuSize&) override;
};

/** Five equal taps down, then across. */
class SxGpuFiveTapBlur : public SxGpuTwinWindowStage
{
public:
    void init() override;
    void setBlurSize (float size) { setFloatUniformOfBoth (size, "blurSize"); }
};
