#include "dormant/controls/buttons/SxOriginalButton.h"

#include "framework/widgets/host/AppHost.h"

// The button is null when one of its listeners has deleted it.
void SxOriginalButton::tellMainComponent (SxOriginalButton* button)
{
    if (auto* host = AppHost::getInstance(); host != nullptr && button != nullptr && button->isEnabled())
        host->controlChanged (button);
}

void SxOriginalButton::mouseDown (const MouseEvent& event)
{
    const SafePointer<SxOriginalButton> self (this);
    SxImageButton::mouseDown (event);
    tellMainComponent (self);
}

void SxOriginalButton::mouseUp (const MouseEvent& event)
{
    const SafePointer<SxOriginalButton> self (this);
    SxImageButton::mouseUp (event);
    tellMainComponent (self);
}

/** The toolkit reports leaving the button only after the drag. */
void SxOriginalButton::mouseDrag (const MouseEvent& event)
{
    const SafePointer<SxOriginalButton> self (this);
    const bool wasDown = isDown();
    SxImageButton::mouseDrag (event);

    if (self != nullptr && isDown() != wasDown)
        tellMainComponent (self);
}
