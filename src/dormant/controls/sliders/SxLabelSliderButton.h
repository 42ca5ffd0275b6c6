#pragma once

#include "dormant/controls/sliders/ButtonSliderRow.h"

class SxRoundRectangleButton;

/** Caption, slider and a push button on one line. */
class SxLabelSliderButton : public ButtonSliderRow
{
public:
    SxLabelSliderButton (const String& name, Component* popupParent, const String& caption, const String& buttonText);

    SxLabel* captionLabel;              /**< child */
    SxRoundRectangleButton* pushButton; /**< child */
};
