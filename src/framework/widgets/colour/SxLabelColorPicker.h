#pragma once

#include "framework/widgets/colour/SxColorPickerStandAlone.h"

/** A caption with a colour swatch at the right end of the row. */
class SxLabelColorPicker : public SxColorPickerStandAlone
{
public:
    /** The swatch is 23 pixels wide, or 50 when large. */
    SxLabelColorPicker (const String& name, const String& caption, SxRgbaPixel* model, bool large, bool panelMode);

    Label* caption; /**< child */
};
