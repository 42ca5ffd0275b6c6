#pragma once

#include "framework/widgets/colour/SxColorPickerCallback.h"

class SxColorPicker;

/** The colour pickers of a row, each with the colour of the owner's that it stands for. The row owns the pickers; the
    colours must outlive it. */
class ColourChips
{
public:
    ColourChips (Component& row, SxColorPickerCallback& callback);

    /** The chip is sky blue until the first refresh. */
    SxColorPicker* add (const String& name, SxRgbaPixel* model, bool panelMode);

    void setModel (int index, SxRgbaPixel* model) { chips.at ((size_t) index).model = model; }

    /** Null for a component that is none of the chips. */
    SxRgbaPixel* findModel (const Component* source) const;

    /** Shows the bound colours and tells nobody. */
    void refresh();

private:
    struct Chip
    {
        SxColorPicker* picker;
        SxRgbaPixel* model;
    };

    Component& row;
    SxColorPickerCallback& callback;
    std::vector<Chip> chips;
};
