#pragma once

#include "dormant/controls/sliders/ButtonSliderRow.h"

class SxColorButton;

/** A captioned slider with a white and a black swatch. Without a caption it is the bare slider. */
class SxBlackAndWhiteButtonSlider : public ButtonSliderRow
{
public:
    SxBlackAndWhiteButtonSlider (const String& name, Component* popupParent, const String& caption);

    SxColorButton *whiteButton = nullptr, *blackButton = nullptr; /**< children */
};
