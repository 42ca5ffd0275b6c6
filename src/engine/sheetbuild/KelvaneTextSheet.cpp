#include "engine/sheetbuild/KelvaneTextSheet.h"
#include "framework/core/Numbers.h"

namespace
{
constexpr int maxListSize = 4096;

double readNumber (const PropertySet& set, const String& key, double defaultValue)
{
    return finiteNumber (set.getValue (key), defaultValue);
}

float readFloat (const PropertySet& set, const String& key, float defaultValue)
{
    return finiteFloat (readNumber (set, key, defaultValue), defaultValue);
}

void writeBridges (PropertySet& set, const String& prefix, const KelvaneBridgeList& bridges)
{
    for (size_t i = 0; i < bridges.size(); ++i)
    {
        const auto& bridge = bridges[i];
        const auto key = prefix + String (i);
        set.setValue (key + "X1", generalNumber (bridge.x1, 15));
        set.setValue (key + "Y1", generalNumber (bridge.y1, 15));
        set.setValue (key + "X2", generalNumber (bridge.x2, 15));
        set.setValue (key + "Y2", generalNumber (bridge.y2, 15));
        set.setValue (key + "Automatic", bridge.automatic);
        set.setValue (key + "Width", generalNumber (bridge.width, 9));
    }
}

KelvaneBridgeList readBridges (const PropertySet& set, const String& prefix)
{
    KelvaneBridgeList bridges ((size_t) jlimit (0, maxListSize, set.getIntValue (prefix + "Count")));

    for (size_t i = 0; i < bridges.size(); ++i)
    {
        auto& bridge = bridges[i];
        const auto key = prefix + String (i);
        bridge.x1 = readFloat (set, key + "X1", 0);
        bridge.y1 = readFloat (set, key + "Y1", 0);
        bridge.x2 = readFloat (set, key + "X2", 0);
        bridge.y2 = readFloat (set, key + "Y2", 0);
        bridge.automatic = set.getBoolValue (key + "Automatic");
        bridge.width = jlimit (0.1f, 1.0f, readFloat (set, key + "Width", 1));
    }

    return bridges;
}

int knownPattern (int pattern)
{
    if (pattern == 6) // an older name of "4 sides"
        return 3;

    const bool known =
        (pattern >= 0 && pattern <= 5) || (pattern >= 10 && pattern <= 14) || (pattern >= 20 && pattern <= 22);
    return known ? pattern : 0;
}
} // namespace

void KelvaneTextSheet::writeProperties (PropertySet& set) const
{
    const auto writeNumber = [&set] (const String& key, double value) { set.setValue (key, generalNumber (value, 6)); };

    set.setValue ("TextSheet", isSheet);
    set.setValue ("TextCutout", cutout);
    set.setValue ("TextAutoSupports", autoSupports);
    set.setValue ("TextSupportPattern", supportPattern);

    // Older versions know one border for all sides.
    writeNumber ("TextBorderMM", jmax (borderLeftMM, borderTopMM, borderRightMM, borderBottomMM));
    writeNumber ("TextBridgeMM", bridgeMM);
    writeNumber ("TextLineSpacing", lineSpacing);
    writeNumber ("TextBorderLeftMM", borderLeftMM);
    writeNumber ("TextBorderTopMM", borderTopMM);
    writeNumber ("TextBorderRightMM", borderRightMM);
    writeNumber ("TextBorderBottomMM", borderBottomMM);

    set.setValue ("TextOpeningCount", (int) openings.size());
    set.setValue ("TextBridgeCount", (int) bridges.size());

    for (size_t i = 0; i < openings.size(); ++i)
    {
        const auto key = "TextOpening" + String (i);
        set.setValue (key + "Ellipse", openings[i].ellipse);
        writeNumber (key + "X", openings[i].x);
        writeNumber (key + "Y", openings[i].y);
        writeNumber (key + "W", openings[i].w);
        writeNumber (key + "H", openings[i].h);
    }

    writeBridges (set, "TextBridge", bridges);
    set.setValue ("TextSetAsideBridgeCount", (int) setAsideBridges.size());
    writeBridges (set, "TextSetAsideBridge", setAsideBridges);
}

void KelvaneTextSheet::readProperties (const PropertySet& set)
{
    isSheet = set.getBoolValue ("TextSheet");
    cutout = set.getBoolValue ("TextCutout");
    autoSupports = set.getBoolValue ("TextAutoSupports", true);
    supportPattern = knownPattern (set.getIntValue ("TextSupportPattern"));

    const auto border = jlimit (0.0, 100.0, readNumber (set, "TextBorderMM", 4));
    borderLeftMM = jlimit (0.0, 100.0, readNumber (set, "TextBorderLeftMM", border));
    borderTopMM = jlimit (0.0, 100.0, readNumber (set, "TextBorderTopMM", border));
    borderRightMM = jlimit (0.0, 100.0, readNumber (set, "TextBorderRightMM", border));
    borderBottomMM = jlimit (0.0, 100.0, readNumber (set, "TextBorderBottomMM", border));
    bridgeMM = jlimit (0.25, 50.0, readNumber (set, "TextBridgeMM", 1.5));
    lineSpacing = jlimit (0.5, 3.0, readNumber (set, "TextLineSpacing", 1.15));

    openings.resize ((size_t) jlimit (0, maxListSize, set.getIntValue ("TextOpeningCount")));

    for (size_t i = 0; i < openings.size(); ++i)
    {
        const auto key = "TextOpening" + String (i);
        openings[i].ellipse = set.getBoolValue (key + "Ellipse");
        openings[i].x = readFloat (set, key + "X", 0);
        openings[i].y = readFloat (set, key + "Y", 0);
        openings[i].w = jmax (0.0f, readFloat (set, key + "W", 0));
        openings[i].h = jmax (0.0f, readFloat (set, key + "H", 0));
    }

    bridges = readBridges (set, "TextBridge");
    setAsideBridges = readBridges (set, "TextSetAsideBridge");
}

bool KelvaneTextSheet::putBridgesAside()
{
    if (! autoSupports && bridges.empty())
        return false;

    setAsideBridges.insert (setAsideBridges.end(), bridges.begin(), bridges.end());
    bridges.clear();
    autoSupports = false;
    return true;
}

bool KelvaneTextSheet::setAutomaticSupports (int pattern)
{
    auto kept = setAsideBridges;
    std::copy_if (bridges.begin(), bridges.end(), std::back_inserter (kept), [] (auto& b) { return ! b.automatic; });

    if (autoSupports && supportPattern == pattern && setAsideBridges.empty() && kept.size() == bridges.size())
        return false;

    bridges = std::move (kept);
    setAsideBridges.clear();
    autoSupports = true;
    supportPattern = pattern;
    return true;
}

void KelvaneTextSheet::fixAutomaticBridges (const KelvaneBridgeList& automaticBridges)
{
    if (! autoSupports)
        return;

    bridges.insert (bridges.end(), automaticBridges.begin(), automaticBridges.end());
    autoSupports = false;
}

const KelvaneBridge* KelvaneTextSheet::getBridge (int index, const KelvaneBridgeList& automaticBridges) const
{
    if (index < 0)
        return nullptr;

    if ((size_t) index < bridges.size())
        return &bridges[(size_t) index];

    const auto automaticIndex = (size_t) index - bridges.size();
    return autoSupports && automaticIndex < automaticBridges.size() ? &automaticBridges[automaticIndex] : nullptr;
}
