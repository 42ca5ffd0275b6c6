#include "dormant/controls/lists/DualImageListRow.h"

#include "dormant/controls/RowParts.h"

DualImageListRow::DualImageListRow (const String& name, const String& caption, const ImageListSource& source,
                                    const String& title, const String& secondCaption, bool fullWindow, bool modal,
                                    const String& modalBounds)
    : imageList (new GenericImageList (fullWindow, modal, modalBounds, false))
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + 60");

    auto* first =
        addRowCaption (*this, "SxLabelSliderLabel", caption, "2, (parent.height / 2) - 5, left + 190, top + 23");
    addRowCaption (*this, "SxLabelSliderLabel", secondCaption,
                   "parent.width - 50 - 80, (parent.height / 2) - 5, left + 68, top + 23", Justification::right);

    imageList->setName (name);
    addRowImageList (*this, *imageList, source, title, String (first->getRequiredWidth()) + " + 20, 10");
}

void DualImageListRow::addSecondList (GenericImageList* list, const String& name, const ImageListSource& source,
                                      const String& title, int rightMargin)
{
    secondImageList = list;
    list->setName (name);
    addRowImageList (*this, *list, source, title, "parent.width - 50 - " + String (rightMargin) + ", 10");
}
