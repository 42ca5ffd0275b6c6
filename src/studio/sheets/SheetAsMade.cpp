#include "studio/sheets/SheetAsMade.h"

SheetAsMade::SheetAsMade (const KelvaneDesign& sheet, const KelvaneSheetResult& result, bool areBridgesKnown)
{
    design.widthMM = sheet.widthMM;
    design.heightMM = sheet.heightMM;
    design.fullSheet = sheet.fullSheet;
    design.textSheet = sheet.textSheet;
    build.solvedBridges = result.solvedBridges;
    build.internalSupports = result.internalSupports;
    build.pieces = result.pieces;
    build.valid = areBridgesKnown;
}

SheetAsMade::SheetAsMade (const PropertySet& set)
{
    design.loadFromPropertySet (set);
    build.valid = build.loadBridgesFromPropertySet (set);
    build.pieces = set.getIntValue ("DesignComponents");
}

void SheetAsMade::saveToPropertySet (PropertySet& set) const
{
    design.saveToPropertySet (set);
    build.saveBridgesToPropertySet (set, build.valid);
    set.setValue ("DesignComponents", build.pieces);
}
