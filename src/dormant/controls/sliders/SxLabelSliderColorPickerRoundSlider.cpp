#include "dormant/controls/sliders/SxLabelSliderColorPickerRoundSlider.h"

#include "dormant/controls/RowParts.h"

SxLabelSliderColorPickerRoundSlider::SxLabelSliderColorPickerRoundSlider (const String& name, Component* bubbleParent,
                                                                          const String& caption,
                                                                          SxRgbaPixel* colourModel, bool panelMode)
    : ChipSliderRow (name, bubbleParent)
{
    setLayout ("0, 0, left + parent.width - 5, top + 51", "5, 21, left + parent.width - 10 - 50 - 55, top + 20");
    addRowCaption (*this, "SxLabelSliderLabel", caption);
    offsetControl = addOffsetControl ("parent.width - 54 - 55");
    addChip (colourModel, panelMode, "parent.width - 50, 17");
}
