#pragma once

#include "framework/presets/GenericImageList.h"
#include "framework/presets/RowImageList.h"

/** Two captions, each with a button that opens a list of pictures. Choices reach the callbacks of the lists. */
class DualImageListRow : public SxComponent
{
public:
    virtual void selectFirstItemByName (const String& name) { imageList->selectItemByName (name); }
    virtual void selectSecondItemByName (const String& name) { secondImageList->selectItemByName (name); }

    GenericImageList *imageList, *secondImageList = nullptr; /**< children */

protected:
    /** Builds the captions and the first list, which bears the name. The last three arguments are those of
        GenericImageList. */
    DualImageListRow (const String& name, const String& caption, const ImageListSource&, const String& title,
                      const String& secondCaption, bool fullWindow, bool modal, const String& modalBounds);

    void addSecondList (GenericImageList*, const String& name, const ImageListSource&, const String& title,
                        int rightMargin);
};
