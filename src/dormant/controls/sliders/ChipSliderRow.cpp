#include "dormant/controls/sliders/ChipSliderRow.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/sliders/SxOffsetControl.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/host/WaitForPreview.h"

SxColorPicker* ChipSliderRow::addChip (SxRgbaPixel* model, bool panelMode, const String& topLeft)
{
    const auto isFirst = colorPicker == nullptr;
    auto* chip = chips.add (getName() + (isFirst ? "Color" : "Color2"), model, panelMode);
    chip->setComponentID (isFirst ? "colorPicker" : "secondColorPicker");
    setRelativeBounds (*chip, topLeft + ", left + 44, top + 23");

    if (isFirst)
        colorPicker = chip;

    return chip;
}

SxOffsetControl* ChipSliderRow::addOffsetControl (const String& left)
{
    pad = new SxOffsetControl (getName() + "Blue");
    pad->setComponentID ("rotarySlider");
    pad->showPopup = true;
    pad->popupParent = popupParent;
    return addToRow (*this, pad, left + ", 0, left + 54, top + 54");
}

void ChipSliderRow::updateComponent()
{
    SliderRow::updateComponent();
    chips.refresh();

    if (pad != nullptr)
        pad->updateComponent();
}

void ChipSliderRow::colourChanged (Component* source, SxRgbaPixel colour)
{
    waitForPreview();

    if (auto* model = chips.findModel (source))
        *model = colour;

    const SafePointer<Component> self (this);
    tellOwner (source, colour);

    if (self != nullptr)
        updateComponent();
}

void ChipSliderRow::tellColour (SxColorPickerCallback* owner, SxRgbaPixel colour)
{
    if (owner != nullptr)
        owner->colourChanged (this, colour);
}
