#include "dormant/controls/sliders/SxLabelRoundSlider.h"

#include "dormant/controls/RowParts.h"
#include "framework/widgets/looks/Palette.h"

SxLabelRoundSlider::SxLabelRoundSlider (const String& name, Component* bubbleParent, const String& caption)
    : SliderRow (name, bubbleParent)
{
    setLayout ("0, 0, left + parent.width - 5, top + 37", "5, 0, left + parent.width - 5, top + 40");
    addRowCaption (*this, "SxLabelSliderLabel", caption);
    slider->setSliderStyle (Slider::Rotary);
    slider->setColour (Slider::rotarySliderFillColourId, Colour (Palette::accent));
    slider->setColour (Slider::rotarySliderOutlineColourId, Colour (Palette::line));
}
