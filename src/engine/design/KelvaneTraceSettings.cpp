#include "engine/design/KelvaneTraceSettings.h"

#include "framework/core/SettingsFields.h"

template <typename Settings, typename Visitor>
static void visitFields (Settings& settings, const Visitor& visit)
{
    auto& [mode, colors, threshold, detail, speckles, smoothing, simplification, regionSimplification, removeLightest,
           invert, shapeCleanup] = settings;

    visit ("TraceMode", mode, 0, 2);
    visit ("TraceColors", colors, 2, 12);
    visit ("TraceThreshold", threshold, 0, 255);
    visit ("TraceDetail", detail, 256, 1600);
    visit ("TraceSpeckles", speckles, 0, 2000);
    visit ("TraceSmoothing", smoothing, 0, 133);
    visit ("TraceSimplification", simplification, 0, 100);
    visit ("TraceRegionSimplification", regionSimplification, 0, 100);
    visit ("TraceRemoveLightest", removeLightest);
    visit ("TraceInvert", invert);
    visit ("TraceShapeCleanup", shapeCleanup);
}

void KelvaneTraceSettings::saveToPropertySet (PropertySet& set) const { visitFields (*this, SettingsWriter (set)); }

void KelvaneTraceSettings::loadFromPropertySet (const PropertySet& set)
{
    *this = {};
    visitFields (*this, SettingsReader (set));
}
