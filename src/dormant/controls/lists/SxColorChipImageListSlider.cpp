#include "dormant/controls/lists/SxColorChipImageListSlider.h"

#include "dormant/controls/RowParts.h"

SxColorChipImageListSlider::SxColorChipImageListSlider (const String& name, Component* bubbleParent,
                                                        const String& caption, SxRgbaPixel* colourModel,
                                                        const ImageListSource& source, const String& title,
                                                        bool fullWindow)
    : ChipSliderRow (name, bubbleParent)
    , imageList (new GenericImageList (fullWindow, false, {}, false))
{
    setLayout ("0, 0, left + parent.width, top + 60", "5, 20, left + parent.width - 10 - 50 - 60 - 2, top + 34");
    addRowCaption (*this, "SxLabelSliderLabel", caption, "0, 10, left + 190, top + 23");
    addRowImageList (*this, *imageList, source, title, "parent.width - 50 - 5, 10");
    addChip (colourModel, fullWindow, "parent.width - 50 - 55, 25");
}

void SxColorChipImageListSlider::tellOwner (Component* source, SxRgbaPixel)
{
    tellControlChanged (controlOwner, source);
}
