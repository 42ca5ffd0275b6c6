#pragma once

#include "dormant/controls/sliders/ChipSliderRow.h"

/** One captioned slider and two colours. */
class SxTwoColorChipSelectionSlider : public ChipSliderRow
{
public:
    SxTwoColorChipSelectionSlider (const String& name, Component* popupParent, const String& caption,
                                   SxRgbaPixel* colourModel, SxRgbaPixel* secondColourModel, bool panelMode);

    void setSecondColourModel (SxRgbaPixel* model) { chips.setModel (1, model); }

    SxColorPicker* secondColorPicker; /**< child */
    SxColorPickerCallback* colourOwner = nullptr;

private:
    void tellOwner (Component*, SxRgbaPixel colour) override { tellColour (colourOwner, colour); }
};
