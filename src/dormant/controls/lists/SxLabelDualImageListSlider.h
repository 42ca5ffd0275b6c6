#pragma once

#include "dormant/controls/lists/ImageListSliderRow.h"

/** A captioned slider with two lists of pictures, which do not bear the row's name. */
class SxLabelDualImageListSlider : public ImageListSliderRow
{
public:
    SxLabelDualImageListSlider (const String& name, Component* popupParent, const String& caption,
                                const ImageListSource&, const String& title, const ImageListSource& secondSource,
                                const String& secondTitle, bool fullWindow);

    virtual void selectSecondItemByName (const String& name) { secondImageList->selectItemByName (name); }

    GenericImageList* secondImageList; /**< child */
};
