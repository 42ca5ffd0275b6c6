#include "framework/presets/SxLabelImageList.h"

#include "framework/presets/GenericImageList.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/Caption.h"

SxLabelImageList::SxLabelImageList (const String& name, const String& caption, const ImageListSource& source,
                                    const String& title, bool fullWindow, bool modal, const String& modalBounds,
                                    bool showNumbers, bool showSelectionFrame)
    : imageList (new GenericImageList (fullWindow, modal, modalBounds, false))
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + 60");
    addCaption (*this, "SxLabelSliderLabel", caption,
                "parent.width - 50 - 20 - 150, (parent.height / 2) - 5, left + 150, top + 23", Justification::right);

    imageList->setName (name);
    imageList->showNumbers = showNumbers;
    imageList->showSelectionFrame = showSelectionFrame;
    addRowImageList (*this, *imageList, source, title, "parent.width - 50 - 5, 10");
}

void SxLabelImageList::setSelectedItem (int index) { imageList->selectItem (index); }
void SxLabelImageList::setSelectedItemName (const String& name) { imageList->selectItemByName (name); }
