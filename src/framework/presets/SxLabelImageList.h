#pragma once

#include "framework/presets/RowImageList.h"
#include "framework/widgets/base/SxComponent.h"

/** A caption with a button that opens a list of pictures. Choices reach the callback of imageList, which bears the name
    given here. */
class SxLabelImageList : public SxComponent
{
public:
    /** @param fullWindow, modal, modalBounds  as GenericImageList takes them */
    SxLabelImageList (const String& name, const String& caption, const ImageListSource& source, const String& title,
                      bool fullWindow, bool modal, const String& modalBounds, bool showNumbers,
                      bool showSelectionFrame);

    virtual void setSelectedItem (int index);
    virtual void setSelectedItemName (const String&);

    GenericImageList* imageList; /**< child */
};
