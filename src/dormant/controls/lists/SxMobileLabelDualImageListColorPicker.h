#pragma once

#include "dormant/controls/lists/DualImageListRow.h"
#include "dormant/controls/lists/SxColorPickerImageList.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"

/** Two lists of pictures side by side; the second has a colour picker and is named with its title. */
class SxMobileLabelDualImageListColorPicker : public DualImageListRow
{
public:
    SxMobileLabelDualImageListColorPicker (const String& name, const String& caption, const ImageListSource& source,
                                           const String& title, const String& secondCaption,
                                           const ImageListSource& secondSource, const String& secondTitle,
                                           const String& pickerCaption, SxRgbaPixel* colour, bool fullWindow,
                                           bool modal, const String& modalBounds)
        : DualImageListRow (name, caption, source, title, secondCaption, fullWindow, modal, modalBounds)
        , colourList (new SxColorPickerImageList ({}, pickerCaption, colour, fullWindow, modal, modalBounds))
    {
        addSecondList (colourList, secondTitle, secondSource, secondTitle, 5);
    }

    void updateComponent() override
    {
        if (colourList->colourPicker != nullptr)
            colourList->colourPicker->updateComponent();
    }

private:
    SxColorPickerImageList* colourList;
};
