#pragma once

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/fields/SxSliderBase.h"

/** A slider as a widget of the kit. Owners set range, suffix and value on the inner slider.

    It writes its value and tells listeners once, when the mouse is released; owners that want every step call
    slider->setChangeNotificationOnlyOnRelease (false).
*/
class SxSlider : public SxComponent, public Slider::Listener
{
public:
    /** The value bubble appears inside popupParent, or inside the main component when it is null. */
    SxSlider (const String& name, Component* popupParent);
    ~SxSlider() override;

    void setModelValue (float* value);
    virtual void addSliderListener (Slider::Listener*);
    virtual void setSliderEnabled (bool);

    /** Shows the bound value without telling anybody. */
    void updateComponent() override;

    void sliderValueChanged (Slider*) override {}

    SxSliderBase* slider; /**< child */

protected:
    /** Gives a slider of the row the kit's range, value bubble and notification mode. */
    static void setUpSlider (SxSliderBase&, Component* popupParent);

private:
    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxSlider)
};
