#include "engine/sheetbuild/KelvaneSheetResult.h"
#include "framework/core/PairMerger.h"

void KelvaneSheetResult::saveBridgesToPropertySet (PropertySet& set, bool storeBridges) const
{
    set.setValue ("DesignSolvedBridgeCount", storeBridges ? (int) solvedBridges.size() : -1);
    set.setValue ("DesignInternalSupports", internalSupports);

    if (storeBridges)
    {
        PairMerger pairs (set);
        writeBridges (pairs, "DesignSolvedBridge", solvedBridges, true);
    }
}

bool KelvaneSheetResult::loadBridgesFromPropertySet (const PropertySet& set)
{
    internalSupports = set.getIntValue ("DesignInternalSupports");
    solvedBridges = readBridges (PairMerger::forReading (set), "DesignSolvedBridge", true);
    return set.getIntValue ("DesignSolvedBridgeCount", -1) >= 0;
}
