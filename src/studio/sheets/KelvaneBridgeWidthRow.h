#pragma once

#include "studio/sheets/KelvaneTextSegmentRow.h"

/** Chooses how wide bridges are on the page, for one sheet or for all of them. */
class KelvaneBridgeWidthRow : public KelvaneTextSegmentRow
{
public:
    KelvaneBridgeWidthRow (const String& name, bool showInches, bool allSheets);

    /** Shows the width that all Design sheets have in common. */
    void updateFromSheets();

    /** Selects the segment of a width, none for any other. */
    void selectWidth (double widthMM);

    void segmentChosen (int index) override;

    std::function<void (double widthMM)> onWidthChosen;
    double chosenWidth = 0; // mm
};
