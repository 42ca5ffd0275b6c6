#pragma once

#include "dormant/controls/sliders/ChipSliderRow.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

/** A strength, a direction and two colours. The owner binds the offset control's values itself. */
class SxLabelSliderDualColorPickerRoundSlider : public ChipSliderRow
{
public:
    SxLabelSliderDualColorPickerRoundSlider (const String& name, Component* popupParent, const String& caption,
                                             SxRgbaPixel* colourModel, SxRgbaPixel* secondColourModel, bool panelMode);

    void setSecondColourModel (SxRgbaPixel* model) { chips.setModel (1, model); }

    SxOffsetControl* offsetControl;                   /**< child */
    SxColorPicker* secondColorPicker;                 /**< child */
    SxControlChangedCallback* controlOwner = nullptr; /**< told with the chip */

private:
    void tellOwner (Component* source, SxRgbaPixel) override;
};
