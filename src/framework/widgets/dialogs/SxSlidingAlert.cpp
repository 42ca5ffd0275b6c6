#include "framework/widgets/dialogs/SxSlidingAlert.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/dialogs/SxDialogPanelComponent.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/pictures/SxImageComponent.h"

SxSlidingAlert::SxSlidingAlert (const String& name, SxControlChangedCallback* owner)
    : SxComponent (name)
    , alertOwner (owner)
{
    if (auto* host = AppHost::getInstance(); host != nullptr && host->getMainComponent() != nullptr)
        host->getMainComponent()->addAndMakeVisible (this);

    setRelativeBounds (*this, "(parent.width / 2) - (width / 2), -201, left + 600, top + 200");

    auto* frame = new SxDialogPanelComponent();
    addAndMakeVisible (frame);
    setRelativeBounds (*frame, "0, 0, left + parent.width, top + parent.height");
    frame->buildFrame();
    frame->extendWell();
}

SxSlidingAlert::~SxSlidingAlert() { deleteAllChildren(); }

void SxSlidingAlert::addIcon (const String& bounds)
{
    int length = 0;
    const auto* data = getLargeEmbeddedResource ("icon_png", length);
    auto* icon = new SxImageComponent();
    icon->setImage (ImageCache::getFromMemory (data, length), RectanglePlacement::stretchToFit);
    addAndMakeVisible (icon);
    setRelativeBounds (*icon, bounds);
}

Label* SxSlidingAlert::addText (const String& text, const String& bounds, Justification justification)
{
    auto* label = new Label ("SxAlertLabel", text);
    label->setColour (Label::textColourId, Colour (Palette::text));
    label->setJustificationType (justification);
    addAndMakeVisible (label);
    setRelativeBounds (*label, bounds);
    return label;
}

void SxSlidingAlert::slideIn (Button* defaultButton)
{
    slideAnimator.animateComponent (this, getBounds().translated (0, getHeight() - 24), 1.0f, slideMilliseconds, false,
                                    0.5, 0.5, easeEnter);
    startTimer (pinTimer, slideMilliseconds);

    if (auto* host = AppHost::getInstance())
        host->beginModalPanel (this, 1);

    focus.moveTo (*defaultButton);
}

void SxSlidingAlert::slideOut()
{
    stopTimer (pinTimer);
    slideAnimator.animateComponent (this, getBounds().translated (0, -getHeight() - 47), 1.0f, slideMilliseconds, false,
                                    0.5, 0.5, easeLeave);
}

void SxSlidingAlert::endModalPanel()
{
    if (auto* host = AppHost::getInstance())
        host->endModalPanel (this);

    focus.giveBack();
}

void SxSlidingAlert::tellOwner (Component* control)
{
    if (alertOwner != nullptr)
        alertOwner->controlChanged (control);
}

void SxSlidingAlert::timerCallback (int timerID)
{
    stopTimer (timerID);

    // from now on it stays centred when the window is resized
    if (timerID == pinTimer)
    {
        slideAnimator.cancelAnimation (this, true);
        setRelativeBounds (*this, "(parent.width / 2) - (width / 2), -25, left + 600, top + 200");
    }
}
