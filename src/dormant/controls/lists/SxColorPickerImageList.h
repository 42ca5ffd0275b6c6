#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/presets/GenericImageList.h"

class SxLabelColorPicker;

/** A pop-out list of pictures with a colour picker above its items. Since the colour may have changed, the callback is
    told after every closing, also without a new choice. */
class SxColorPickerImageList : public GenericImageList
{
public:
    /** The name is not kept; the last three arguments are those of GenericImageList. */
    SxColorPickerImageList (const String& name, const String& colourCaption, SxRgbaPixel* boundColour, bool fullWindow,
                            bool modal, const String& modalBounds);

    void close() override;
    void buildItemButtons (bool skipItems) override;
    void clearItemButtons() override;
    void buttonClicked (Button*) override;
    void controlChanged (Component*) override;

    SxRgbaPixel* boundColour; // not owned
    String colourCaption;
    SxLabelColorPicker* colourPicker = nullptr; // child of the panel or the call-out's content, once that is built
};
