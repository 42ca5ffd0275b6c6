#pragma once

#include "dormant/controls/sliders/SliderRow.h"

/** Three captioned sliders side by side. */
class SxLabelThreeSliders : public SliderRow
{
public:
    SxLabelThreeSliders (const String& name, Component* popupParent, const String& caption, const String& secondCaption,
                         const String& thirdCaption);

    void setSecondModelValue (float* value) { secondSlider->setModelValue (value); }
    void setThirdModelValue (float* value) { thirdSlider->setModelValue (value); }

    SxSliderBase *secondSlider, *thirdSlider;                     /**< children */
    Label *captionLabel, *secondCaptionLabel, *thirdCaptionLabel; /**< children */
};
