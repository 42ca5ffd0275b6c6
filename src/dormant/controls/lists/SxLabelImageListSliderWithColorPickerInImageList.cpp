#include "dormant/controls/lists/SxLabelImageListSliderWithColorPickerInImageList.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/lists/SxColorPickerImageList.h"

SxLabelImageListSliderWithColorPickerInImageList::SxLabelImageListSliderWithColorPickerInImageList (
    const String& name, Component* bubbleParent, const String& caption, const String& pickerText,
    SxRgbaPixel* listColourModel, const ImageListSource& source, const String& title, bool fullWindow, bool modal,
    const String& modalBounds)
    : ImageListSliderRow (name, bubbleParent)
{
    if (caption.isEmpty())
        return;

    setLayout ("0, 0, left + parent.width - 5, top + 60", "5, 18, left + parent.width - 50 - 15, top + 34");
    captionLabel = addRowCaption (*this, "SxLabelImageListSliderWithColorPickerInImageListLabel", caption,
                                  "0, 5, left + 190, top + 23");
    addList (new SxColorPickerImageList (title, pickerText, listColourModel, fullWindow, modal, modalBounds), source,
             title, "parent.width - 50 - 5, 10");
}
