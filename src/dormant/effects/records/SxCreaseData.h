#pragma once

#include "dormant/effects/noise/SxFractalNoise.h"

class SxPropertySet;
class SxSegment;

/** How paper is creased or folded along one straight line. */
class SxCreaseData
{
public:
    static constexpr int crease = 0, fold = 1;           // a narrow and a wide ridge
    static constexpr int step = 2, flap = 3, groove = 9; // the renderers know these too

    SxCreaseData() = default;
    SxCreaseData (const SxCreaseData&) = default;
    SxCreaseData& operator= (const SxCreaseData&) = default;
    virtual ~SxCreaseData() = default;

    virtual void save (SxPropertySet& parent, const String& key) const;

    /** Missing settings become 0; nothing changes when the key holds no record. */
    virtual void load (const SxPropertySet& parent, const String& key);

    // The bodies of these two lie in dormant/shading.
    void prepareForSegment (const SxSegment&, int seedBase);

    /** Extends the line over a picture of that size, turns it so that the nearer border lies to its left, and returns
        how many pixels deep the flap on that side is. */
    int prepareFold (SxSegment&, int width, int height);

    int mCreaseType = fold;
    float mDepth = 0.5f, mWidth = 0.25f;
    int mWayup = 0; // 0 folds down, 1 up
    float mFrequency = 50;
    int mSeed = 5;
    float mUneven = 0.25f, mBumps = 0.65f;

    // The renderer sets these up from the line; they are never saved.
    SxFractalNoise noise { 200 };
    float invLength = 0, length = 0;
    float foldSign = 0;
    float normalX = 0, normalY = 0;
    std::array<float, 4> endAttributes {};
};
