#pragma once

#include "dormant/controls/sliders/ChipSliderRow.h"
#include "framework/presets/GenericImageList.h"
#include "framework/presets/RowImageList.h"

/** A captioned slider with a colour chip and a list of pictures. Choices of a picture reach the callback of imageList.
 */
class SxColorChipImageListSlider : public ChipSliderRow
{
public:
    /** With fullWindow the list covers the window and the chip opens its selector as a panel. */
    SxColorChipImageListSlider (const String& name, Component* popupParent, const String& caption,
                                SxRgbaPixel* colourModel, const ImageListSource&, const String& title, bool fullWindow);

    virtual void selectItemByName (const String& name) { imageList->selectItemByName (name); }

    GenericImageList* imageList;                      /**< child */
    SxControlChangedCallback* controlOwner = nullptr; /**< told with the chip */

private:
    void tellOwner (Component* source, SxRgbaPixel) override;
};
