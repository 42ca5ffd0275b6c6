#include "framework/widgets/fields/KelvaneDimensionSlider.h"

#include "framework/core/TypedLength.h"
#include "framework/widgets/base/RelativeBounds.h"

KelvaneDimensionSlider::KelvaneDimensionSlider (const String& name, const String& captionText)
    : SxLabelSlider (name, nullptr, captionText, false)
{
    delete slider;
    slider = new ValueSlider (name);
    slider->setColour (Slider::textBoxTextColourId, Colours::white);
    slider->setColour (Slider::textBoxBackgroundColourId, Colour (0xff414141));
    slider->setColour (Slider::textBoxOutlineColourId, Colour (0xff646464));
    slider->setColour (Slider::textBoxHighlightColourId, Colour (0xff007d8b));
    slider->setTextBoxStyle (Slider::TextBoxRight, false, 72, 20);
    slider->setTitle (captionText);
    slider->addListener (this);
    addAndMakeVisible (slider);
    setRelativeBounds (*slider, "5, 10, left + parent.width - 5, top + 34");
}

double KelvaneDimensionSlider::ValueSlider::getValueFromText (const String& text)
{
    const auto unit = getTextValueSuffix().trim();

    if (unit != "mm" && unit != "in")
        return SxSliderBase::getValueFromText (text);

    const double unitMM = unit == "in" ? 25.4 : 1;
    const auto lengthMM = readTypedLength (text, unitMM);
    return lengthMM ? *lengthMM / unitMM : getValue(); // what is no length leaves the value as it is
}
