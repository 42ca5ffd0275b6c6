#include "framework/widgets/buttons/SxCheckboxImageButton.h"

Rectangle<int> SxCheckboxImageButton::getPictureArea (int pictureWidth, int pictureHeight) const
{
    auto fitted = SxImageButton::getPictureArea (pictureWidth, pictureHeight);

    if (rescalesWithButton && keepsProportions)
        fitted.setX (0);

    const auto width = roundToInt (0.65f * (float) fitted.getWidth());
    const auto height = roundToInt (0.65f * (float) fitted.getHeight());
    return { fitted.getX() + roundToInt ((float) (fitted.getWidth() - width) * 0.5f),
             fitted.getY() + roundToInt ((float) (fitted.getHeight() - height) * 0.5f), width, height };
}
