#include "dormant/controls/lists/SxLabelImageListWithColorPickerInImageList.h"

#include "dormant/controls/RowParts.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/colour/SxLabelColorPicker.h"

SxLabelImageListWithColorPickerInImageList::SxLabelImageListWithColorPickerInImageList (
    const String&, const String& caption, const String& pickerCaption, SxRgbaPixel* colour,
    const ImageListSource& source, const String& title, bool fullWindow, bool modal, const String& modalBounds)
    : imageList (new SxColorPickerImageList ({}, pickerCaption, colour, fullWindow, modal, modalBounds))
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + 60");
    addRowCaption (*this, "SxLabelSliderLabel", caption,
                   "parent.width - 50 - 20 - 150, (parent.height / 2) - 5, left + 150, top + 23", Justification::right);
    imageList->setName ({});
    addRowImageList (*this, *imageList, source, title, "parent.width - 50 - 5, 10");
}

void SxLabelImageListWithColorPickerInImageList::setPickerAlphaShown (bool shown)
{
    if (auto* row = imageList->colourPicker)
    {
        row->picker->setShowAlpha (shown);
        row->updateComponent(); // the selector had dropped the bound alpha
    }
}
