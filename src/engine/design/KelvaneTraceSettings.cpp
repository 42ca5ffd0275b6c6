#include "engine/design/KelvaneTraceSettings.h"

namespace
{
struct NumberField
{
    const char* key;
    int KelvaneTraceSettings::*member;
    int lowest, highest;
};

constexpr NumberField numberFields[] = {
    { "TraceMode", &KelvaneTraceSettings::mode, 0, 2 },
    { "TraceColors", &KelvaneTraceSettings::colors, 2, 12 },
    { "TraceThreshold", &KelvaneTraceSettings::threshold, 0, 255 },
    { "TraceDetail", &KelvaneTraceSettings::detail, 256, 1600 },
    { "TraceSpeckles", &KelvaneTraceSettings::speckles, 0, 2000 },
    { "TraceSmoothing", &KelvaneTraceSettings::smoothing, 0, 133 },
    { "TraceSimplification", &KelvaneTraceSettings::simplification, 0, 100 },
    { "TraceRegionSimplification", &KelvaneTraceSettings::regionSimplification, 0, 100 },
};

struct Flag
{
    const char* key;
    bool KelvaneTraceSettings::*member;
};

constexpr Flag flags[] = {
    { "TraceRemoveLightest", &KelvaneTraceSettings::removeLightest },
    { "TraceInvert", &KelvaneTraceSettings::invert },
    { "TraceShapeCleanup", &KelvaneTraceSettings::shapeCleanup },
};
}

void KelvaneTraceSettings::saveToPropertySet (PropertySet& set) const
{
    for (auto& field : numberFields)
        set.setValue (field.key, this->*field.member);

    for (auto& flag : flags)
        set.setValue (flag.key, this->*flag.member);
}

void KelvaneTraceSettings::loadFromPropertySet (const PropertySet& set)
{
    const KelvaneTraceSettings defaults;

    for (auto& field : numberFields)
        this->*field.member = jlimit (field.lowest, field.highest, set.getIntValue (field.key, defaults.*field.member));

    for (auto& flag : flags)
        this->*flag.member = set.getBoolValue (flag.key, false);
}
