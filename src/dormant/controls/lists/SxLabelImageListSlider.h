#pragma once

#include "dormant/controls/lists/ImageListSliderRow.h"

/** A captioned slider with one list of pictures. Without a caption it is the bare slider. */
class SxLabelImageListSlider : public ImageListSliderRow
{
public:
    /** A compact row has its caption before the slider. */
    SxLabelImageListSlider (const String& name, Component* popupParent, const String& caption, const ImageListSource&,
                            const String& title, bool fullWindow, bool modal, const String& modalBounds,
                            bool showNumbers, bool showSelectionFrame, bool compact = false);

    void updateComponent() override;

    String* selectedNameModel = nullptr; /**< the picture that a refresh shows; not owned */
};
