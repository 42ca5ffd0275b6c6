#include "dormant/controls/sliders/SliderRow.h"

#include "dormant/controls/RowParts.h"
#include "framework/widgets/host/AppHost.h"

static Component* orMainComponent (Component* component)
{
    auto* host = AppHost::getInstance();
    return component == nullptr && host != nullptr ? host->getMainComponent() : component;
}

SliderRow::SliderRow (const String& name, Component* bubbleParent)
    : SxSlider (name, bubbleParent)
    , popupParent (orMainComponent (bubbleParent))
    , sliders { slider }
{
}

void SliderRow::setLayout (const String& rowBounds, const String& sliderBounds)
{
    setRelativeBounds (*this, rowBounds);
    setRelativeBounds (*slider, sliderBounds);
}

SxSliderBase* SliderRow::addSlider (const String& name, const String& id, const String& bounds)
{
    auto* added = new SxSliderBase (name);
    added->setComponentID (id);
    setUpSlider (*added, popupParent);
    sliders.push_back (added);
    return addToRow (*this, added, bounds);
}

void SliderRow::addSliderListener (Slider::Listener* listener)
{
    if (listener != nullptr)
        slider->addListener (listener);
}

void SliderRow::addListenerToAllSliders (Slider::Listener* listener)
{
    if (listener != nullptr)
        for (auto* each : sliders)
            each->addListener (listener);
}

void SliderRow::setSliderEnabled (bool shouldBeEnabled)
{
    for (auto* each : sliders)
        each->setSliderEnabled (shouldBeEnabled);
}

void SliderRow::updateComponent()
{
    for (auto* each : sliders)
        each->updateFromModel();
}
