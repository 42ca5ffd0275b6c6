#pragma once

#include "dormant/controls/colour/SwatchRow.h"
#include "framework/core/SxRgbaPixel.h"

/** Seven swatches that keep the colours they were built with. The owner is told with the one that was clicked, whose
    name ends in its index. */
class SxLabelSevenColorButton : public SwatchRow
{
public:
    /** @param colours  seven in a row */
    SxLabelSevenColorButton (const String& name, const String& caption, SxRgbaPixel* colours);

    void setColourModel (int index, SxRgbaPixel* model) { models.at ((size_t) index) = model; }

    /** Of the first swatch. */
    void setTooltip (const String& text) { swatches.front()->setTooltip (text); }

    void buttonClicked (Button*) override;

    std::array<SxRgbaPixel*, 7> models; /**< not owned */
};
