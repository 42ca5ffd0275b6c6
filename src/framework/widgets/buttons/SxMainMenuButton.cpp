#include "framework/widgets/buttons/SxMainMenuButton.h"

#include "framework/core/Resources.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/pictures/SxImageComponent.h"

SxMainMenuButton::SxMainMenuButton (const String& name, const Image& icon, const String& tooltip)
{
    setName (name);
    setSize (51, 30);
    setHighlighted (false);
    setTooltip (tooltip);

    auto* iconView = new SxImageComponent();
    iconView->setImage (icon);
    iconView->setInterceptsMouseClicks (false, false);
    iconView->setSize (icon.getWidth() / 2, icon.getHeight() / 2);
    iconView->setCentrePosition (getWidth() / 2, getHeight() / 2);
    addAndMakeVisible (iconView);
}

void SxMainMenuButton::setHighlighted (bool shouldBeHighlighted)
{
    highlighted = shouldBeHighlighted;
    const auto light = getInterfaceImage ("butn_tool");
    setImages (false, true, true, light, highlighted ? 1.0f : 0.0f, {}, light, 1.0f, {},
               getInterfaceImage ("butn_tool-down"), 1.0f, {});
}

void SxMainMenuButton::enablementChanged()
{
    if (auto* icon = getChildComponent (0))
        icon->setAlpha (isEnabled() ? 1.0f : 0.35f);

    SxImageButton::enablementChanged();
}

void SxMainMenuButton::tellHost()
{
    if (auto* host = AppHost::getInstance())
        host->controlChanged (this);
}

void SxMainMenuButton::mouseDown (const MouseEvent& e)
{
    const SafePointer<Component> self (this);
    SxImageButton::mouseDown (e);

    if (self != nullptr && holdReporting && isEnabled())
    {
        pressed = true;
        tellHost();
    }
}

void SxMainMenuButton::mouseExit (const MouseEvent& e)
{
    const SafePointer<Component> self (this);
    SxImageButton::mouseExit (e);

    if (self != nullptr && holdReporting && pressed && isEnabled())
    {
        pressed = false;
        tellHost();
    }
}

void SxMainMenuButton::mouseUp (const MouseEvent& e)
{
    const SafePointer<Component> self (this);
    SxImageButton::mouseUp (e);

    if (self != nullptr && holdReporting && isEnabled())
        tellHost();
}
