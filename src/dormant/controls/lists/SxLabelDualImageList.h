#pragma once

#include "dormant/controls/lists/DualImageListRow.h"

/** Two lists of pictures side by side. The second list is named with the title of the first. */
class SxLabelDualImageList : public DualImageListRow
{
public:
    SxLabelDualImageList (const String& name, const String& caption, const ImageListSource& source, const String& title,
                          const String& secondCaption, const ImageListSource& secondSource, const String& secondTitle,
                          bool fullWindow, bool modal, const String& modalBounds)
        : DualImageListRow (name, caption, source, title, secondCaption, fullWindow, modal, modalBounds)
    {
        addSecondList (new GenericImageList (fullWindow, modal, modalBounds, false), title, secondSource, secondTitle,
                       1);
    }
};
