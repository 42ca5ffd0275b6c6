#include "engine/sheetbuild/KelvaneTextSheet.h"
#include "framework/core/Numbers.h"
#include "framework/core/PairMerger.h"

namespace
{
constexpr int maxListSize = 4096;

double readNumber (const PropertySet& set, const String& key, double defaultValue)
{
    return finiteNumber (set.getValue (key), defaultValue);
}

float readFraction (const PairMerger& pairs, const String& key, float defaultValue = 0)
{
    return finiteFloat (finiteNumber (pairs.get (key), defaultValue), defaultValue);
}

bool readFlag (const PairMerger& pairs, const String& key) { return pairs.get (key).getIntValue() != 0; }

void writeBridges (PairMerger& pairs, const String& prefix, const KelvaneBridgeList& bridges)
{
    for (size_t i = 0; i < bridges.size(); ++i)
    {
        const auto& bridge = bridges[i];
        const auto key = prefix + String (i);
        pairs.set (key + "X1", generalNumber (bridge.x1, 15));
        pairs.set (key + "Y1", generalNumber (bridge.y1, 15));
        pairs.set (key + "X2", generalNumber (bridge.x2, 15));
        pairs.set (key + "Y2", generalNumber (bridge.y2, 15));
        pairs.set (key + "Automatic", bridge.automatic ? "1" : "0");
        pairs.set (key + "Width", generalNumber (bridge.width, 9));
    }
}

KelvaneBridgeList readBridges (const PairMerger& pairs, const String& prefix)
{
    KelvaneBridgeList bridges ((size_t) jlimit (0, maxListSize, pairs.get (prefix + "Count").getIntValue()));

    for (size_t i = 0; i < bridges.size(); ++i)
    {
        auto& bridge = bridges[i];
        const auto key = prefix + String (i);
        bridge.x1 = readFraction (pairs, key + "X1");
        bridge.y1 = readFraction (pairs, key + "Y1");
        bridge.x2 = readFraction (pairs, key + "X2");
        bridge.y2 = readFraction (pairs, key + "Y2");
        bridge.automatic = readFlag (pairs, key + "Automatic");
        bridge.width = jlimit (0.1f, 1.0f, readFraction (pairs, key + "Width", 1));
    }

    return bridges;
}

int knownPattern (int pattern)
{
    if (pattern == SupportPattern::formerFourSides)
        return SupportPattern::fourSides;

    return SupportPattern::isKnown (pattern) ? pattern : SupportPattern::shortest;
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
    PairMerger pairs (set);

    for (size_t i = 0; i < openings.size(); ++i)
    {
        const auto key = "TextOpening" + String (i);
        pairs.set (key + "Ellipse", openings[i].ellipse ? "1" : "0");
        pairs.set (key + "X", generalNumber (openings[i].x, 6));
        pairs.set (key + "Y", generalNumber (openings[i].y, 6));
        pairs.set (key + "W", generalNumber (openings[i].w, 6));
        pairs.set (key + "H", generalNumber (openings[i].h, 6));
    }

    writeBridges (pairs, "TextBridge", bridges);
    pairs.set ("TextSetAsideBridgeCount", String (setAsideBridges.size()));
    writeBridges (pairs, "TextSetAsideBridge", setAsideBridges);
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

    const auto pairs = PairMerger::forReading (set);
    openings.resize ((size_t) jlimit (0, maxListSize, set.getIntValue ("TextOpeningCount")));

    for (size_t i = 0; i < openings.size(); ++i)
    {
        const auto key = "TextOpening" + String (i);
        openings[i].ellipse = readFlag (pairs, key + "Ellipse");
        openings[i].x = readFraction (pairs, key + "X");
        openings[i].y = readFraction (pairs, key + "Y");
        openings[i].w = jmax (0.0f, readFraction (pairs, key + "W"));
        openings[i].h = jmax (0.0f, readFraction (pairs, key + "H"));
    }

    bridges = readBridges (pairs, "TextBridge");
    setAsideBridges = readBridges (pairs, "TextSetAsideBridge");
}

bool KelvaneTextSheet::putBridgesAside()
{
    if (! autoSupports && bridges.empty())
        return false;

    setAsideBridges.insert (setAsideBridges.end(), bridges.begin(), bridges.end());
    bridges.clear();
    autoSupports = false;
    supportPattern = SupportPattern::shortest;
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
