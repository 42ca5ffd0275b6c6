#include "dormant/controls/sliders/SxTwoColorChipSelectionSlider.h"

#include "dormant/controls/RowParts.h"

SxTwoColorChipSelectionSlider::SxTwoColorChipSelectionSlider (const String& name, Component* bubbleParent,
                                                              const String& caption, SxRgbaPixel* colourModel,
                                                              SxRgbaPixel* secondColourModel, bool panelMode)
    : ChipSliderRow (name, bubbleParent)
{
    setLayout ("0, 0, left + parent.width - 5, top + 44", "5, 10, left + parent.width - 5 - 110, top + 34");
    addRowCaption (*this, "SxLabelSliderLabel", caption);
    addChip (colourModel, panelMode, "parent.width - 5 - 98, 12");
    secondColorPicker = addChip (secondColourModel, panelMode, "parent.width - 5 - 44, 12");
}
