#pragma once

#include "dormant/controls/colour/ColourPickersRow.h"

/** A palette of five colours to edit. The name goes to the pickers, not to the row. */
class SxLabelFiveColorPickers : public ColourPickersRow
{
public:
    SxLabelFiveColorPickers (const String& name, const String& caption, SxRgbaPixel* model1, SxRgbaPixel* model2,
                             SxRgbaPixel* model3, SxRgbaPixel* model4, SxRgbaPixel* model5, bool panelMode)
        : ColourPickersRow ("SxLabelFiveColorPickersLabel", caption, 10, { 11, 33, 55, 77, 99 }, 125)
    {
        addPickers (name, { model1, model2, model3, model4, model5 }, panelMode);
    }
};
