#pragma once

#include "dormant/controls/lists/ImageListSliderRow.h"

/** Two captioned sliders with one list of pictures. Without a first caption it is one bare slider. */
class SxLabelImageListTwoSliders : public ImageListSliderRow
{
public:
    SxLabelImageListTwoSliders (const String& name, Component* popupParent, const String& caption,
                                const String& secondCaption, const ImageListSource&, const String& title,
                                bool fullWindow);

    void setSecondModelValue (float*);

    SxSliderBase* secondSlider = nullptr; /**< child */
};
