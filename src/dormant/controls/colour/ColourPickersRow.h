#pragma once

#include "dormant/controls/colour/ColourChips.h"
#include "dormant/controls/colour/SwatchRow.h"

/** A line of colour pickers, each bound to a colour of the owner, who is told with the row when one has changed. */
class ColourPickersRow : public SwatchRow, public SxColorPickerCallback
{
public:
    void setColourModel (int index, SxRgbaPixel* model) { chips.setModel (index, model); }

    void updateComponent() override { chips.refresh(); }
    void colourChanged (Component* source, SxRgbaPixel) override;
    void buttonClicked (Button*) override;

protected:
    using SwatchRow::SwatchRow;
    void addPickers (const String& name, std::initializer_list<SxRgbaPixel*> models, bool panelMode);

private:
    ColourChips chips { *this, *this };
};
