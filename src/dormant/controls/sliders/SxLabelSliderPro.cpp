#include "dormant/controls/sliders/SxLabelSliderPro.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/fields/EditableNumber.h"
#include "framework/widgets/colour/SxColorComponent.h"
#include "framework/widgets/looks/Palette.h"

SxLabelSliderPro::SxLabelSliderPro (const String& name, Component* popupParent, const String& caption)
    : SxSlider (name, popupParent)
{
    setRelativeBounds (*this, "0, 0, left + parent.width, top + 34");
    captionLabel =
        addRowCaption (*this, "SxLabelSliderProLabel", caption, "0, 0, left + 80, top + 23", Justification::right);

    setRelativeBounds (*slider, "80, -4, parent.width - 41, top + 34");
    slider->setChangeNotificationOnlyOnRelease (false);
    slider->setPopupDisplayEnabled (false, false, nullptr);
    slider->addKeyListener (this);

    numberBox = addToRow (*this, new EditableNumber ("+0", this), "parent.width - 1 - 36, 2, left + 36, top + 18");
    numberBox->background->setVisible (false);

    for (auto* part : std::initializer_list<Component*> { numberBox->editor, numberBox->label, slider })
        part->addMouseListener (this, true);
}

SxLabelSliderPro::~SxLabelSliderPro() { deleteAllChildren(); }

void SxLabelSliderPro::setValue (double value, NotificationType notification)
{
    slider->setValue (value, notification);
    refreshNumber();
}

void SxLabelSliderPro::setRange (double minimum, double maximum, double interval)
{
    slider->setRange (minimum, maximum, interval);
    setNumberRange (minimum, maximum, maximum <= 1.0);
    refreshNumber();
}

void SxLabelSliderPro::setNumberRange (double minimum, double maximum, bool percent)
{
    percentMode = percent;
    slider->setRange (minimum, maximum, 0.0);

    const auto scale = percentMode ? 100 : 1;
    numberBox->setRange (std::trunc (minimum) * scale, std::trunc (maximum) * scale);
}

void SxLabelSliderPro::refreshNumber()
{
    const String text (percentMode ? roundToInt (slider->getValue() * 100.0) : (int) slider->getValue());
    numberBox->label->setText (text, dontSendNotification);
    numberBox->editor->setText (text, false);
}

void SxLabelSliderPro::updateComponent()
{
    SxSlider::updateComponent();
    refreshNumber();
}

void SxLabelSliderPro::numberReturnPressed (String, int value)
{
    slider->setValue (percentMode ? value / 100.0 : value, sendNotificationAsync);
    updateComponent();
}

void SxLabelSliderPro::numberFocusLost (String text, int value)
{
    numberReturnPressed (text, value);
    tellListener();
}

// A step with an arrow key is a whole gesture, but the slider reports no end of it.
bool SxLabelSliderPro::keyPressed (const KeyPress& key, Component*)
{
    if (! slider->keyPressed (key))
        return false;

    tellListener();
    return true;
}

void SxLabelSliderPro::setHighlighted (bool highlighted)
{
    captionLabel->setColour (Label::textColourId, highlighted ? Colour (87, 195, 211) : Colour (Palette::text));
    numberBox->background->setVisible (highlighted);
}

void SxLabelSliderPro::tellListener()
{
    if (sliderListener != nullptr)
        sliderListener->sliderValueChanged (slider);
}
