#include "dormant/controls/colour/ColourPickersRow.h"

#include "dormant/controls/RowParts.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/host/WaitForPreview.h"

void ColourPickersRow::addPickers (const String& name, std::initializer_list<SxRgbaPixel*> models, bool panelMode)
{
    for (auto* model : models)
        swatches.push_back (chips.add (name + "Color", model, panelMode));
}

void ColourPickersRow::colourChanged (Component* source, SxRgbaPixel colour)
{
    waitForPreview();

    if (auto* model = chips.findModel (source); model != nullptr && std::exchange (*model, colour) == colour)
        return;

    const SafePointer<Component> self (this);
    tellControlChanged (owner, this);

    if (self != nullptr)
        updateComponent();
}

void ColourPickersRow::buttonClicked (Button*) { tellControlChanged (owner, this); }
