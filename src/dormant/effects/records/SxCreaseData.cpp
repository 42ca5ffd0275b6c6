#include "dormant/effects/records/SxCreaseData.h"

#include "dormant/effects/records/StoredRecords.h"

void SxCreaseData::save (SxPropertySet& parent, const String& key) const
{
    SxPropertySet set;
    set.setIntValue ("mCreaseType", mCreaseType);
    set.setFloatValue ("mDepth", mDepth);
    set.setFloatValue ("mWidth", mWidth);
    set.setIntValue ("mWayup", mWayup);
    set.setFloatValue ("mFrequency", mFrequency);
    set.setIntValue ("mSeed", mSeed);
    set.setFloatValue ("mUneven", mUneven);
    set.setFloatValue ("mBumps", mBumps);
    parent.setPropertySetValue (key, set);
}

void SxCreaseData::load (const SxPropertySet& parent, const String& key)
{
    if (const auto set = findNestedSet (parent, key))
    {
        mCreaseType = set->getIntValue ("mCreaseType");
        mDepth = readFloat (*set, "mDepth");
        mWidth = readFloat (*set, "mWidth");
        mWayup = set->getIntValue ("mWayup");
        mFrequency = readFloat (*set, "mFrequency");
        mSeed = set->getIntValue ("mSeed");
        mUneven = readFloat (*set, "mUneven");
        mBumps = readFloat (*set, "mBumps");
    }
}
