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
    held = true;
    SxImageButton::mouseDown (event);
    tellMainComponent (self);
}

void SxOriginalButton::mouseUp (const MouseEvent& event)
{
    const SafePointer<SxOriginalButton> self (this);
    held = false;
    SxImageButton::mouseUp (event);
    tellMainComponent (self);
}

void SxOriginalButton::mouseExit (const MouseEvent& event)
{
    const SafePointer<SxOriginalButton> self (held ? this : nullptr);
    SxImageButton::mouseExit (event);
    tellMainComponent (self);
}
