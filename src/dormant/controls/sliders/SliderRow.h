#pragma once

#include "framework/widgets/fields/SxSlider.h"

/** A slider with further sliders beside it, which are listened to, enabled and refreshed together with it. */
class SliderRow : public SxSlider
{
public:
    /** Null is allowed. */
    void addListenerToAllSliders (Slider::Listener*);

    void addSliderListener (Slider::Listener*) override;
    void setSliderEnabled (bool) override;
    void updateComponent() override;

protected:
    SliderRow (const String& name, Component* popupParent);

    /** The expressions for the row itself and for its first slider. */
    void setLayout (const String& rowBounds, const String& sliderBounds);

    /** Another slider with the settings of the first. Its ID is what expressions of its siblings call it. */
    SxSliderBase* addSlider (const String& name, const String& id, const String& bounds);

    Component* const popupParent; /**< where value bubbles appear; null without a main component */

private:
    std::vector<SxSliderBase*> sliders; /**< children, with the first */
};
