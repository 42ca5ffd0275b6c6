#include "dormant/extras/selectivemask/SelectiveMaskSettings.h"

#include "dormant/effects/records/StoredRecords.h"

namespace
{
constexpr int lastRegionalRole = 7;

template <class Settings, class Visit>
void forEachWholeNumber (Settings& settings, Visit visit)
{
    visit ("Mode", settings.Mode);
    visit ("UseCanny", settings.UseCanny);
    visit ("Invert", settings.Invert);
    visit ("BaseThreshold", settings.BaseThreshold);
    visit ("BandCount", settings.BandCount);
    visit ("BandSpread", settings.BandSpread);
    visit ("Intersect", settings.Intersect);
    visit ("SourceStamp", settings.SourceStamp);
    visit ("RegionalRole", settings.RegionalRole);
}
} // namespace

void SelectiveMaskSettings::saveToPropertySet (SxPropertySet& set, const String& prefix) const
{
    forEachWholeNumber (*this, [&] (const char* key, int value) { set.setIntValue (prefix + key, value); });
    set.setFloatValue (prefix + "RegionalBudget", RegionalBudget);
}

void SelectiveMaskSettings::loadFromPropertySet (const SxPropertySet& set, const String& prefix)
{
    reset();

    if (! set.containsKey (prefix + "Mode"))
        return;

    forEachWholeNumber (*this, [&] (const char* key, auto& value) { value = set.getIntValue (prefix + key, value); });
    RegionalRole = jlimit (0, lastRegionalRole, RegionalRole);
    RegionalBudget = jlimit (0.0f, 1.0f, readFloat (set, prefix + "RegionalBudget", RegionalBudget));
}
