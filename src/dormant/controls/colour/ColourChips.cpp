#include "dormant/controls/colour/ColourChips.h"

#include "framework/widgets/colour/SxColorPicker.h"

static constexpr SxRgbaPixel skyBlue { 255, 135, 206, 250 };

ColourChips::ColourChips (Component& parent, SxColorPickerCallback& told)
    : row (parent)
    , callback (told)
{
}

SxColorPicker* ColourChips::add (const String& name, SxRgbaPixel* model, bool panelMode)
{
    auto* picker = new SxColorPicker (name, Colours::white, Colours::white, panelMode);
    picker->callback = &callback;
    picker->setColour (skyBlue);
    row.addAndMakeVisible (picker);
    chips.push_back ({ picker, model });
    return picker;
}

SxRgbaPixel* ColourChips::findModel (const Component* source) const
{
    for (const auto& chip : chips)
        if (chip.picker == source)
            return chip.model;

    return nullptr;
}

void ColourChips::refresh()
{
    for (const auto& chip : chips)
        if (chip.model != nullptr)
            chip.picker->setColour (*chip.model);
}
