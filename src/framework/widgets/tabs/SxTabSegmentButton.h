#pragma once

#include "framework/core/toolkit.h"

/** The button of one settings page in the tab row. */
class SxTabSegmentButton : public ImageButton
{
public:
    /** As large as the normal picture is shown, which is half its pixels. */
    SxTabSegmentButton (const Image& normal, const Image& pressed, const Image& selected);

    /** The selected one does not take clicks. */
    void showSelected (bool isSelected);

    const Image normalImage, pressedImage, selectedImage;
    String title;
};
