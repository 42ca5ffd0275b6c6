#include "engine/sheetbuild/KelvaneBridge.h"

#include "framework/core/PairMerger.h"
#include "framework/core/SettingsFields.h"

template <typename Bridge, typename Visitor>
static void visitFields (Bridge& bridge, const Visitor& visit, bool allAutomatic)
{
    auto& [x1, y1, x2, y2, automatic, width] = bridge;
    visit ("X1", x1, 15);
    visit ("Y1", y1, 15);
    visit ("X2", x2, 15);
    visit ("Y2", y2, 15);

    if (! allAutomatic)
        visit ("Automatic", automatic);

    visit ("Width", width, 0.1, 1.0, 9);
}

void writeBridges (PairMerger& pairs, const String& key, const KelvaneBridgeList& bridges, bool allAutomatic)
{
    pairs.setValue (key + "Count", String (bridges.size()));

    for (size_t i = 0; i < bridges.size(); ++i)
        visitFields (bridges[i], SettingsWriter (pairs, key + String (i)), allAutomatic);
}

KelvaneBridgeList readBridges (const PairMerger& pairs, const String& key, bool allAutomatic)
{
    constexpr int maximumCount = 4096;
    KelvaneBridge initial;
    initial.automatic = allAutomatic;
    KelvaneBridgeList bridges ((size_t) jlimit (0, maximumCount, pairs.getValue (key + "Count").getIntValue()),
                               initial);

    for (size_t i = 0; i < bridges.size(); ++i)
        visitFields (bridges[i], SettingsReader (pairs, key + String (i)), allAutomatic);

    return bridges;
}
