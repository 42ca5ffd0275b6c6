#pragma once

#include "widgets/SxSlider.h"

class Layer;

/** Two captioned sliders side by side. */
class SxLabelTwoSliders : public SxSlider
{
public:
    SxLabelTwoSliders (const String& name, Component* popupParent, const String& leftCaption,
                       const String& rightCaption);
    ~SxLabelTwoSliders() override;

    void setSecondModelValue (float* value);
    /** Makes the layer a listener of both sliders. */
    void addSliderListeners (Layer*);

    void setSliderEnabled (bool) override;
    void updateComponent() override;

    SxSliderBase* slider2; /**< child, the right-hand one */
    Label* caption;        /**< child */
    Label* caption2;       /**< child */

private:
    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxLabelTwoSliders)
};
