#pragma once

#include "dormant/controls/lists/SxColorPickerImageList.h"
#include "framework/presets/RowImageList.h"

/** A caption with a button that opens a list of pictures with a colour picker above them. Choices reach the callback of
    imageList. */
class SxLabelImageListWithColorPickerInImageList : public SxComponent
{
public:
    /** The name is not kept; the last three arguments are those of GenericImageList. */
    SxLabelImageListWithColorPickerInImageList (const String& name, const String& caption, const String& pickerCaption,
                                                SxRgbaPixel* colour, const ImageListSource&, const String& title,
                                                bool fullWindow, bool modal, const String& modalBounds);

    /** Lets the user edit the colour's alpha too. */
    virtual void setPickerAlphaShown (bool);
    virtual void selectItem (int index) { imageList->selectItem (index); }
    virtual void selectItemByName (const String& name) { imageList->selectItemByName (name); }

    SxColorPickerImageList* imageList; /**< child */
};
