#include "framework/widgets/fields/SxSlider.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/host/AppHost.h"

SxSlider::SxSlider (const String& name, Component* popupParent)
    : SxComponent (name)
    , slider (new SxSliderBase (name))
{
    if (popupParent == nullptr && AppHost::getInstance() != nullptr)
        popupParent = AppHost::getInstance()->getMainComponent();

    addAndMakeVisible (slider);
    setRelativeBounds (*slider, "0, 0, left + parent.width - 5, top + 20");
    setUpSlider (*slider, popupParent);
    slider->addListener (this);
}

SxSlider::~SxSlider() { deleteAllChildren(); }

void SxSlider::setUpSlider (SxSliderBase& newSlider, Component* popupParent)
{
    newSlider.setRange (0.0, 1.0, 0.01);
    newSlider.setValue (0.5, dontSendNotification);
    newSlider.setTextBoxStyle (Slider::NoTextBox, false, 0, 0);
    newSlider.setPopupDisplayEnabled (true, false, popupParent);
    newSlider.setChangeNotificationOnlyOnRelease (true);
}

void SxSlider::setModelValue (float* value) { slider->setModelValue (value); }
void SxSlider::addSliderListener (Slider::Listener* listener) { slider->addListener (listener); }
void SxSlider::setSliderEnabled (bool shouldBeEnabled) { slider->setSliderEnabled (shouldBeEnabled); }
void SxSlider::updateComponent() { slider->updateFromModel(); }
