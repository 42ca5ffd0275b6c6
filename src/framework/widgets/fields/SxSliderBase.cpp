#include "framework/widgets/fields/SxSliderBase.h"

#include "framework/core/Numbers.h"
#include "framework/widgets/host/WaitForPreview.h"
#include "framework/widgets/looks/SxSliderLookAndFeel.h"

SxSliderBase::SxSliderBase (const String& name)
    : look (getSliderLookAndFeel())
{
    setName (name);
    setLookAndFeel (look);
    setSliderStyle (LinearHorizontal);
    setScrollWheelEnabled (false);

    // Reached with the tab key; a click leaves the focus where the user works, such as the canvas.
    setWantsKeyboardFocus (true);
    setMouseClickGrabsKeyboardFocus (false);
}

SxSliderBase::~SxSliderBase() { setLookAndFeel (nullptr); }

void SxSliderBase::setModelValue (float* value) { floatModel = value; }

void SxSliderBase::setModelValue (uint8* value)
{
    byteModel = value;
    floatModel = nullptr;
}

void SxSliderBase::updateFromModel()
{
    if (floatModel != nullptr)
        setValue (*floatModel, dontSendNotification);

    if (byteModel != nullptr)
        setValue (*byteModel, dontSendNotification);
}

void SxSliderBase::setSliderEnabled (bool shouldBeEnabled)
{
    setLookAndFeel (look);
    setEnabled (shouldBeEnabled);
}

void SxSliderBase::valueChanged()
{
    waitForPreview();

    if (floatModel != nullptr)
        *floatModel = (float) getValue();

    if (byteModel != nullptr)
        *byteModel = (uint8) (int) getValue();

    Slider::valueChanged();
}

void SxSliderBase::mouseDown (const MouseEvent& event)
{
    const SafePointer<SxSliderBase> self (this);
    Slider::mouseDown (event);

    if (self != nullptr)
        moveBubble();
}

void SxSliderBase::mouseDrag (const MouseEvent& event)
{
    const SafePointer<SxSliderBase> self (this);
    Slider::mouseDrag (event);

    if (self != nullptr)
        moveBubble();
}

bool SxSliderBase::hitTest (int x, int y)
{
    // To the toolkit all that is not the number is track, and whatever lies right of the track is the maximum.
    if (getTextBoxPosition() != TextBoxRight)
        return true;

    const auto number = getLookAndFeel().getSliderLayout (*this).textBoxBounds;
    return x < number.getX() || number.contains (x, y);
}

/** The toolkit's value bubble points at the middle of the slider, ours at the thumb. */
void SxSliderBase::moveBubble()
{
    auto* bubble = dynamic_cast<BubbleComponent*> (getCurrentPopupDisplay());

    if (bubble == nullptr || ! isHorizontal())
        return;

    const auto thumb = getLocalBounds().withX ((int) getPositionOfValue (getValue())).withWidth (1);
    auto* parent = bubble->getParentComponent();
    bubble->setAllowedPlacement (BubbleComponent::above | BubbleComponent::below);
    bubble->setPosition (parent != nullptr ? parent->getLocalArea (this, thumb) : localAreaToGlobal (thumb));
}

bool SxSliderBase::showsPercentages() const { return getMaximum() - getMinimum() < 3.0; }

String SxSliderBase::getTextFromValue (double value)
{
    if (textFromValueFunction)
        return textFromValueFunction (value);

    return String ((int) std::nearbyint (showsPercentages() ? value * 100.0 : value)) + getTextValueSuffix();
}

double SxSliderBase::getValueFromText (const String& text)
{
    auto number = text.trimStart();

    while (number.startsWithChar ('+'))
        number = number.substring (1).trimStart();

    // A text without a number leaves the value as it is.
    const double factor = showsPercentages() ? 100.0 : 1.0;
    return finiteNumber (number.replaceCharacter (',', '.'), getValue() * factor) / factor;
}
