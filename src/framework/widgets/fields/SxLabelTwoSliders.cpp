#include "framework/widgets/fields/SxLabelTwoSliders.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/fields/Caption.h"

SxLabelTwoSliders::SxLabelTwoSliders (const String& name, Component* popupParent, const String& leftCaption,
                                      const String& rightCaption)
    : SxSlider (name, popupParent)
    , slider2 (new SxSliderBase (name))
    , caption (
          addCaption (*this, "SxLabelTwoSlidersLabel", leftCaption, "0, 0, left + 190, top + 23", Justification::left))
    , caption2 (addCaption (*this, "SxLabelTwoSlidersLabelSecondary", rightCaption,
                            "(parent.width / 2) - 5, 0, left + 190, top + 23", Justification::left))
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + 44");
    addAndMakeVisible (slider2);
    setUpSlider (*slider2, popupParent);
    setRelativeBounds (*slider, "5, 10, left + (parent.width / 2) - 5, top + 34");
    setRelativeBounds (*slider2, "(parent.width / 2), 10, left + (parent.width / 2), top + 34");
}

void SxLabelTwoSliders::setSecondModelValue (float* value) { slider2->setModelValue (value); }

void SxLabelTwoSliders::addSliderListeners (Slider::Listener* listener)
{
    if (listener == nullptr)
        return;

    slider->addListener (listener);
    slider2->addListener (listener);
}

void SxLabelTwoSliders::setSliderEnabled (bool shouldBeEnabled)
{
    SxSlider::setSliderEnabled (shouldBeEnabled);
    slider2->setSliderEnabled (shouldBeEnabled);
}

void SxLabelTwoSliders::updateComponent()
{
    SxSlider::updateComponent();
    slider2->updateFromModel();
}
