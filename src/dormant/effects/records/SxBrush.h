#pragma once

#include "framework/image/SxImageAlphaByte.h"

/** Makes a brush's tip, the dab: a disc that fades towards its rim, filled with a texture when there is one. Call
    rebuildDab after changing a field. */
class SxBrush
{
public:
    static constexpr int largestDabSide = 8192;

    explicit SxBrush (float diameter = 10, float softness = 1, float opacity = 1);
    virtual ~SxBrush() = default;

    virtual void rebuildDab();

    /** The dab, built when there is none, at that scale. It is lent until the next call or rebuild. */
    virtual const SxImageAlphaByte* getScaledDab (float scale);

    /** A byte of what getScaledDab gave last; 0 outside it. */
    virtual uint8 getDabValue (float x, float y) const;

    SxRef<SxImageAlphaByte> dab, texture;
    float diameter;
    float softness; // the share of the radius over which it fades
    float opacity;

protected:
    /** Starts every rebuild: a dab of zeros, and no scaled one. */
    void allocateDab (int width, int height);

private:
    SxRef<SxImageAlphaByte> scaledDab, lentDab;

    JUCE_DECLARE_NON_COPYABLE (SxBrush)
};
