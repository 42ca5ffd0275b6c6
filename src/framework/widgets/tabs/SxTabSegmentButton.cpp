#include "framework/widgets/tabs/SxTabSegmentButton.h"

SxTabSegmentButton::SxTabSegmentButton (const Image& normal, const Image& pressed, const Image& selected)
    : ImageButton ("SxHomeTabButton")
    , normalImage (normal)
    , pressedImage (pressed)
    , selectedImage (selected)
{
    setSize (jmax (1, normal.getWidth() / 2), jmax (1, normal.getHeight() / 2));
    showSelected (false);
}

void SxTabSegmentButton::showSelected (bool isSelected)
{
    setImages (false, true, true, isSelected ? selectedImage : normalImage, 1.0f, {},
               isSelected ? selectedImage : normalImage, 1.0f, {}, isSelected ? selectedImage : pressedImage, 1.0f, {});
    setInterceptsMouseClicks (! isSelected, ! isSelected);
}
