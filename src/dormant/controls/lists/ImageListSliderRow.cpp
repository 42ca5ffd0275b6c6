#include "dormant/controls/lists/ImageListSliderRow.h"

#include "dormant/controls/RowParts.h"

void ImageListSliderRow::layOutWithList (const String& caption, GenericImageList* list, const ImageListSource& source,
                                         const String& title)
{
    setLayout ("0, 0, left + parent.width, top + 60", "5, 18, left + parent.width - 50 - 10, top + 34");
    captionLabel = addRowCaption (*this, "SxLabelImageListSliderLabel", caption, "0, 5, left + 190, top + 23");
    addList (list, source, title, "parent.width - 50 - 1, 10");
}

void ImageListSliderRow::addList (GenericImageList* list, const ImageListSource& source, const String& title,
                                  const String& topLeft)
{
    imageList = list;
    list->setName (getName());
    addRowImageList (*this, *list, source, title, topLeft);
}

GenericImageList* ImageListSliderRow::withDecoration (GenericImageList* list, bool showNumbers, bool showSelectionFrame)
{
    list->showNumbers = showNumbers;
    list->showSelectionFrame = showSelectionFrame;
    return list;
}

void ImageListSliderRow::selectItemByName (const String& name)
{
    if (imageList != nullptr)
        imageList->selectItemByName (name);
}

void ImageListSliderRow::updateComponent()
{
    if (imageList != nullptr)
        imageList->updateComponent();

    SliderRow::updateComponent();
}
