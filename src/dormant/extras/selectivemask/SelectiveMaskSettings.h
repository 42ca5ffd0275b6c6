#pragma once

#include "framework/core/toolkit.h"

class SxPropertySet;

/** How a selective mask was made, so that its owner can make it again for another picture. The fields are named as
    their keys. */
struct SelectiveMaskSettings
{
    enum : int
    {
        byHand = 0,
        edgesOrDetail = 1,
        subject = 2
    };

    void reset() { *this = {}; }
    void saveToPropertySet (SxPropertySet&, const String& prefix) const;

    /** The defaults when the set holds no mode. */
    void loadFromPropertySet (const SxPropertySet&, const String& prefix);

    int Mode = byHand;
    bool UseCanny = true; // edges rather than detail
    bool Invert = false;
    int BaseThreshold = 130;
    int BandCount = 3;
    int BandSpread = 25;
    int Intersect = 0;
    int SourceStamp = 0;      // computeSourceStamp of the picture of an automatic mask
    int RegionalRole = 0;     // 0 to 7
    float RegionalBudget = 1; // 0 to 1
};
