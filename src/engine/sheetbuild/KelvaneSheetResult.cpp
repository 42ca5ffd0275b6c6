#include "engine/sheetbuild/KelvaneSheetResult.h"
#include "framework/core/Numbers.h"
#include "framework/core/PairMerger.h"

void KelvaneSheetResult::saveBridgesToPropertySet (PropertySet& set, bool storeBridges) const
{
    set.setValue ("DesignSolvedBridgeCount", storeBridges ? (int) solvedBridges.size() : -1);
    set.setValue ("DesignInternalSupports", internalSupports);

    if (! storeBridges)
        return;

    PairMerger pairs (set);

    for (size_t i = 0; i < solvedBridges.size(); ++i)
    {
        const auto& bridge = solvedBridges[i];
        const auto key = "DesignSolvedBridge" + String (i);
        pairs.set (key + "X1", generalNumber (bridge.x1, 15));
        pairs.set (key + "Y1", generalNumber (bridge.y1, 15));
        pairs.set (key + "X2", generalNumber (bridge.x2, 15));
        pairs.set (key + "Y2", generalNumber (bridge.y2, 15));
        pairs.set (key + "Width", generalNumber (bridge.width, 9));
    }
}

bool KelvaneSheetResult::loadBridgesFromPropertySet (const PropertySet& set)
{
    const auto count = set.getIntValue ("DesignSolvedBridgeCount", -1);
    internalSupports = set.getIntValue ("DesignInternalSupports");
    solvedBridges.assign ((size_t) jlimit (0, 4096, count), {});
    const auto pairs = PairMerger::forReading (set);

    for (size_t i = 0; i < solvedBridges.size(); ++i)
    {
        const auto key = "DesignSolvedBridge" + String (i);
        const auto read = [&] (const char* part, double defaultValue)
        { return finiteFloat (finiteNumber (pairs.get (key + part), defaultValue), (float) defaultValue); };

        solvedBridges[i] = { read ("X1", 0), read ("Y1", 0), read ("X2", 0),
                             read ("Y2", 0), true,           jlimit (0.1f, 1.0f, read ("Width", 1)) };
    }

    return count >= 0;
}
