#pragma once

#include "studio/sheets/KelvaneTextSegmentRow.h"

/** Chooses how the loose pieces of all Design sheets are tied to them. */
class KelvaneBridgesRow : public KelvaneTextSegmentRow
{
public:
    explicit KelvaneBridgesRow (const String& name);

    /** Shows what the sheets have in common; the label says so when no segment stands for it. */
    void updateFromSheets (Label&);

    void segmentChosen (int index) override;

    /** Gets the bridges mode that SheetHost::generateBridgesForAllSheets takes. */
    std::function<void (int mode)> onModeChosen;
};
