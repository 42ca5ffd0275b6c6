#include "dormant/controls/sliders/SxRGBSlider.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/sliders/SliderThirds.h"

SxRGBSlider::SxRGBSlider (const String& name, Component*, const String&, bool compact)
    : SliderRow (name, nullptr)
{
    const auto compactAt = [] (const String& left) { return left + ", 0, left + (parent.width / 3) - 25, top + 34"; };

    slider->setComponentID ("SxRGBSliderRedSlider");
    setRelativeBounds (*slider, compact ? compactAt ("15") : SliderThirds::first);
    greenSlider = addSlider (name + "Green", "SxRGBSliderGreenSlider",
                             compact ? compactAt ("SxRGBSliderRedSlider.right + 30") : SliderThirds::second);
    blueSlider = addSlider (name + "Blue", "SxRGBSliderBlueSlider",
                            compact ? compactAt ("SxRGBSliderGreenSlider.right + 30") : SliderThirds::third);

    describe (*slider, "Red", "Red Filter Strength.", compact);
    describe (*greenSlider, "Green", "Green Filter Strength.", compact);
    describe (*blueSlider, "Blue", "Blue Filter Strength.", compact);
}

void SxRGBSlider::describe (Slider& channelSlider, const String& channel, const String& tooltip, bool compact)
{
    const auto id = channelSlider.getComponentID();
    channelSlider.setTooltip (tooltip);
    addRowCaption (*this, "SxRGBSlider" + channel + "Label", compact ? channel.substring (0, 1) : channel,
                   compact ? id + ".left - 15, 5, left + 20, top + 23"
                           : "(" + id + ".width / 2) + " + id + ".left - 95, 0, left + 190, top + 23",
                   Justification::centred);
}
