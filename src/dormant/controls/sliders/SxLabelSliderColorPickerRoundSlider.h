#pragma once

#include "dormant/controls/sliders/ChipSliderRow.h"

/** A strength, a direction and a colour, as for a shadow. The owner binds the offset control's values itself. */
class SxLabelSliderColorPickerRoundSlider : public ChipSliderRow
{
public:
    SxLabelSliderColorPickerRoundSlider (const String& name, Component* popupParent, const String& caption,
                                         SxRgbaPixel* colourModel, bool panelMode);

    SxOffsetControl* offsetControl; /**< child */
    SxColorPickerCallback* colourOwner = nullptr;

private:
    void tellOwner (Component*, SxRgbaPixel colour) override { tellColour (colourOwner, colour); }
};
