#include "dormant/controls/lists/SxLabelImageListTwoSliders.h"

#include "dormant/controls/RowParts.h"

SxLabelImageListTwoSliders::SxLabelImageListTwoSliders (const String& name, Component* bubbleParent,
                                                        const String& caption, const String& secondCaption,
                                                        const ImageListSource& source, const String& title,
                                                        bool fullWindow)
    : ImageListSliderRow (name, bubbleParent)
{
    if (caption.isEmpty())
        return;

    setLayout ("0, 0, left + parent.width - 5, top + 60", "5, 22, left + (parent.width / 2) - 26 - 5, top + 30");
    captionLabel = addRowCaption (*this, "SxLabelImageListTwoSlidersLabel", caption, "0, 5, left + 190, top + 23");
    addRowCaption (*this, "SxLabelImageListTwoSlidersLabelSecondary", secondCaption,
                   "(parent.width / 2) - 30 - 5, 5, left + 190, top + 23");
    secondSlider =
        addSlider (name, "secondSlider", "(parent.width / 2) - 26, 22, left + (parent.width / 2) - 26, top + 30");
    addList (new GenericImageList (fullWindow, false, {}, false), source, title, "parent.width - 50 - 1, 7");
}

void SxLabelImageListTwoSliders::setSecondModelValue (float* value)
{
    if (secondSlider != nullptr)
        secondSlider->setModelValue (value);
}
