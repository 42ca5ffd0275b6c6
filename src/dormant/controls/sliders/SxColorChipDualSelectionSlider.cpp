#include "dormant/controls/sliders/SxColorChipDualSelectionSlider.h"

#include "dormant/controls/RowParts.h"

SxColorChipDualSelectionSlider::SxColorChipDualSelectionSlider (const String& name, Component* bubbleParent,
                                                                const String& caption, const String& secondCaption,
                                                                SxRgbaPixel* colourModel, bool panelMode)
    : ChipSliderRow (name, bubbleParent)
{
    const String half ("((parent.width - 5 - 45) / 2)");
    setLayout ("0, 0, left + parent.width, top + 44", "5, 10, left + " + half + " - 5, top + 34");
    addRowCaption (*this, "SxLabelSliderLabel", caption);
    secondCaptionLabel =
        addRowCaption (*this, "SxLabelTwoSlidersLabelSecondary", secondCaption, half + ", 0, left + 190, top + 23");
    secondSlider = addSlider (name, "secondSlider", half + " + 5, 10, left + " + half + " - 10, top + 34");
    addChip (colourModel, panelMode, "parent.width - 5 - 45, 16");
}
