#pragma once

#include "dormant/controls/sliders/SliderRow.h"

/** The strengths of red, green and blue; the inner slider is the red one. The owner gives the row its bounds. */
class SxRGBSlider : public SliderRow
{
public:
    /** The captions are fixed: words above the sliders or, compact, letters before them. The value bubbles appear in
        the main component. */
    SxRGBSlider (const String& name, Component* popupParent, const String& caption, bool compact);

    void setRedModelValue (float* value) { slider->setModelValue (value); }
    void setGreenModelValue (float* value) { greenSlider->setModelValue (value); }
    void setBlueModelValue (float* value) { blueSlider->setModelValue (value); }

    /** The red slider only. */
    void setSliderEnabled (bool shouldBeEnabled) override { SxSlider::setSliderEnabled (shouldBeEnabled); }

    SxSliderBase *greenSlider, *blueSlider; /**< children */

private:
    void describe (Slider&, const String& channel, const String& tooltip, bool compact);
};
