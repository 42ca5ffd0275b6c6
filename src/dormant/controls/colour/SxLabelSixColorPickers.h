#pragma once

#include "dormant/controls/colour/ColourPickersRow.h"

/** A palette of six colours to edit. The name goes to the pickers, not to the row. */
class SxLabelSixColorPickers : public ColourPickersRow
{
public:
    SxLabelSixColorPickers (const String& name, const String& caption, SxRgbaPixel* model1, SxRgbaPixel* model2,
                            SxRgbaPixel* model3, SxRgbaPixel* model4, SxRgbaPixel* model5, SxRgbaPixel* model6,
                            bool panelMode)
        : ColourPickersRow ("SxLabelFiveColorPickersLabel", caption, 6, { 11, 34, 57, 80, 103, 124 }, 148)
    {
        addPickers (name, { model1, model2, model3, model4, model5, model6 }, panelMode);
    }

    void setTooltip (const String& text)
    {
        for (auto* swatch : swatches)
            swatch->setTooltip (text);
    }
};
