#include "dormant/controls/lists/SxLabelImageListSlider.h"

#include "framework/widgets/base/RelativeBounds.h"

SxLabelImageListSlider::SxLabelImageListSlider (const String& name, Component* bubbleParent, const String& caption,
                                                const ImageListSource& source, const String& title, bool fullWindow,
                                                bool modal, const String& modalBounds, bool showNumbers,
                                                bool showSelectionFrame, bool compact)
    : ImageListSliderRow (name, bubbleParent)
{
    if (caption.isEmpty())
        return;

    auto* list = new GenericImageList (fullWindow, modal, modalBounds, false);
    layOutWithList (caption, withDecoration (list, showNumbers, showSelectionFrame), source, title);

    if (compact)
    {
        setLayout ("0, 3, left + parent.width, top + 50", "100, 8, parent.width - 50 - 10, top + 34");
        setRelativeBounds (*captionLabel, "0, 10, left + 95, top + 23");
        setRelativeBounds (*list, "parent.width - 50 - 1, 0, left + 50, top + 50");
    }
}

void SxLabelImageListSlider::updateComponent()
{
    ImageListSliderRow::updateComponent();

    if (selectedNameModel != nullptr)
        selectItemByName (*selectedNameModel);
}
