#pragma once

#include "dormant/controls/sliders/ChipSliderRow.h"

/** Two captioned sliders and one colour. */
class SxColorChipDualSelectionSlider : public ChipSliderRow
{
public:
    SxColorChipDualSelectionSlider (const String& name, Component* popupParent, const String& caption,
                                    const String& secondCaption, SxRgbaPixel* colourModel, bool panelMode);

    void setSecondModelValue (float* value) { secondSlider->setModelValue (value); }

    SxSliderBase* secondSlider; /**< child */
    Label* secondCaptionLabel;  /**< child */
    SxColorPickerCallback* colourOwner = nullptr;

private:
    void tellOwner (Component*, SxRgbaPixel colour) override { tellColour (colourOwner, colour); }
};
