#pragma once

#include "engine/design/KelvaneDesign.h"

/** What holds a Design sheet together as the user left it: borders and bridges, and the size that they were made for.
    The sheet is computed from this for each size that the page gets, so that one which was too small, say, leaves no
    traces in the next. */
struct SheetAsMade
{
    SheetAsMade (const KelvaneDesign&, const KelvaneSheetResult&, bool areBridgesKnown);
    explicit SheetAsMade (const PropertySet&);

    void saveToPropertySet (PropertySet&) const;

    KelvaneDesign design;     // without items and material
    KelvaneSheetResult build; // without outlines; valid when its bridges are known
};
