#include "dormant/controls/lists/SxLabelDualImageListSlider.h"

#include "dormant/controls/RowParts.h"

SxLabelDualImageListSlider::SxLabelDualImageListSlider (const String& name, Component* bubbleParent,
                                                        const String& caption, const ImageListSource& source,
                                                        const String& title, const ImageListSource& secondSource,
                                                        const String& secondTitle, bool fullWindow)
    : ImageListSliderRow (name, bubbleParent)
{
    setLayout ("0, 0, left + parent.width, top + 60", "5, 20, left + parent.width - 10 - 60 - 60 - 2, top + 34");
    captionLabel = addRowCaption (*this, "SxLabelSliderLabel", caption, "0, 10, left + 190, top + 23");

    imageList = new GenericImageList (fullWindow, false, {}, false);
    addRowImageList (*this, *imageList, source, title, "parent.width - 50 - 65, 10");
    secondImageList = new GenericImageList (fullWindow, false, {}, false);
    addRowImageList (*this, *secondImageList, secondSource, secondTitle, "parent.width - 50 - 5, 10");
}
