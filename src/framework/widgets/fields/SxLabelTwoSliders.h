#pragma once

#include "framework/widgets/fields/SxSlider.h"

/** Two captioned sliders side by side. */
class SxLabelTwoSliders : public SxSlider
{
public:
    SxLabelTwoSliders (const String& name, Component* popupParent, const String& leftCaption,
                       const String& rightCaption);

    void setSecondModelValue (float* value);
    /** Listens to both sliders; null is allowed. */
    void addSliderListeners (Slider::Listener*);

    void setSliderEnabled (bool) override;
    void updateComponent() override;

    SxSliderBase* slider2; /**< child, the right-hand one */
    Label* caption;        /**< child */
    Label* caption2;       /**< child */

private:
    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxLabelTwoSliders)
};
