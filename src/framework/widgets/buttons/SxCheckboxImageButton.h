#pragma once

#include "framework/widgets/buttons/SxImageButton.h"

/** The picture of a check box: at the left edge and at 65 % of the size that would fit. */
class SxCheckboxImageButton : public SxImageButton
{
public:
    using SxImageButton::SxImageButton;

protected:
    Rectangle<int> getPictureArea (int pictureWidth, int pictureHeight) const override;
};
