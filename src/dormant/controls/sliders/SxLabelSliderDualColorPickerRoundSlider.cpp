#include "dormant/controls/sliders/SxLabelSliderDualColorPickerRoundSlider.h"

#include "dormant/controls/RowParts.h"

SxLabelSliderDualColorPickerRoundSlider::SxLabelSliderDualColorPickerRoundSlider (
    const String& name, Component* bubbleParent, const String& caption, SxRgbaPixel* colourModel,
    SxRgbaPixel* secondColourModel, bool panelMode)
    : ChipSliderRow (name, bubbleParent)
{
    slider->setComponentID ("slider");
    setLayout ("0, 0, left + parent.width - 5, top + 51", "5, 21, left + parent.width - 163, top + 20");
    addRowCaption (*this, "SxLabelSliderLabel", caption);
    offsetControl = addOffsetControl ("slider.right + 5");
    addChip (colourModel, panelMode, "rotarySlider.right + 5, 17");
    secondColorPicker = addChip (secondColourModel, panelMode, "colorPicker.right + 5, 17");
}

void SxLabelSliderDualColorPickerRoundSlider::tellOwner (Component* source, SxRgbaPixel)
{
    tellControlChanged (controlOwner, source);
}
