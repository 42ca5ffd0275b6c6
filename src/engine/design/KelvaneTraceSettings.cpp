#include "engine/design/KelvaneTraceSettings.h"

#include "framework/core/SettingsFields.h"

template <typename Settings, typename Visitor>
static void visitFields (Settings& settings, const Visitor& visit)
{
    // Every member, so that the compiler sends whoever adds one here. What is visited is stored.
    [[maybe_unused]] auto& [mode, colors, threshold, detail, speckles, smoothing, simplification, regionSimplification,
                            removeLightest, invert, shapeCleanup] = settings;

    visit ("TraceMode", settings.mode, 0, 2);
    visit ("TraceColors", settings.colors, 2, 12);
    visit ("TraceThreshold", settings.threshold, 0, 255);
    visit ("TraceDetail", settings.detail, 256, 1600);
    visit ("TraceSpeckles", settings.speckles, 0, 2000);
    visit ("TraceSmoothing", settings.smoothing, 0, 133);
    visit ("TraceSimplification", settings.simplification, 0, 100);
    visit ("TraceRegionSimplification", settings.regionSimplification, 0, 100);
    visit ("TraceRemoveLightest", settings.removeLightest);
    visit ("TraceInvert", settings.invert);
    visit ("TraceShapeCleanup", settings.shapeCleanup);
}

void KelvaneTraceSettings::saveToPropertySet (PropertySet& set) const { visitFields (*this, SettingsWriter (set)); }

void KelvaneTraceSettings::loadFromPropertySet (const PropertySet& set)
{
    *this = {};
    visitFields (*this, SettingsReader (set));
}
