#pragma once

#include "dormant/controls/lists/ImageListSliderRow.h"
#include "dormant/controls/lists/MultiSelectionImageList.h"

/** A captioned slider with a list in which several pictures can be chosen. Without a caption it is the bare slider. */
class SxLabelMultiSelectionImageListSlider : public ImageListSliderRow
{
public:
    SxLabelMultiSelectionImageListSlider (const String& name, Component* bubbleParent, const String& caption,
                                          const ImageListSource& source, const String& title, bool fullWindow,
                                          bool modal, const String& modalBounds, bool showNumbers,
                                          bool showSelectionFrame)
        : ImageListSliderRow (name, bubbleParent)
    {
        if (caption.isEmpty())
            return;

        auto* list = new MultiSelectionImageList (name, fullWindow, modal, modalBounds);
        layOutWithList (caption, withDecoration (list, showNumbers, showSelectionFrame), source, title);
    }

    MultiSelectionImageList* getList() const { return static_cast<MultiSelectionImageList*> (imageList); }
};
