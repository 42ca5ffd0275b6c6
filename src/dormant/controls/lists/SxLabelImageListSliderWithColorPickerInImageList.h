#pragma once

#include "dormant/controls/lists/ImageListSliderRow.h"
#include "framework/core/SxRgbaPixel.h"

/** A captioned slider with a list that has a colour picker above its pictures. Without a caption it is the bare
    slider. */
class SxLabelImageListSliderWithColorPickerInImageList : public ImageListSliderRow
{
public:
    SxLabelImageListSliderWithColorPickerInImageList (const String& name, Component* popupParent, const String& caption,
                                                      const String& pickerText, SxRgbaPixel* listColourModel,
                                                      const ImageListSource&, const String& title, bool fullWindow,
                                                      bool modal, const String& modalBounds);
};
