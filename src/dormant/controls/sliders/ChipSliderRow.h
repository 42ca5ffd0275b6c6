#pragma once

#include "dormant/controls/colour/ColourChips.h"
#include "dormant/controls/sliders/SliderRow.h"

class SxOffsetControl;

/** Sliders with colour chips. A pick is written into the bound colour, then the owner is told, then the row shows its
    values again. */
class ChipSliderRow : public SliderRow, public SxColorPickerCallback
{
public:
    /** Of the first chip; shown at the next refresh. */
    void setColourModel (SxRgbaPixel* model) { chips.setModel (0, model); }

    void updateComponent() override;
    void colourChanged (Component* source, SxRgbaPixel) override;

    SxColorPicker* colorPicker = nullptr; /**< child, the first chip */

protected:
    using SliderRow::SliderRow;

    /** 44 x 23 at two expressions "left, top"; named after the row, with "Color" or "Color2" at the end. */
    SxColorPicker* addChip (SxRgbaPixel* model, bool panelMode, const String& topLeft);

    /** 54 x 54 at the top of the row. */
    SxOffsetControl* addOffsetControl (const String& left);

    /** The owner may delete the row in the call. */
    virtual void tellOwner (Component* source, SxRgbaPixel) = 0;

    /** For rows whose owner wants the colour, with the row as its source. */
    void tellColour (SxColorPickerCallback* owner, SxRgbaPixel);

    ColourChips chips { *this, *this };

private:
    SxOffsetControl* pad = nullptr;
};
