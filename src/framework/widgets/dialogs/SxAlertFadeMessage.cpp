#include "framework/widgets/dialogs/SxAlertFadeMessage.h"

#include "framework/core/Resources.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/pictures/SxImageComponent.h"

enum
{
    fadeInTimer = 1,
    fadeOutTimer = 2,
    deleteTimer = 3
};

SxAlertFadeMessage::SxAlertFadeMessage (const String& name, const String& text, SxControlChangedCallback* owner,
                                        int fadeMilliseconds, Component* parent)
    : SxComponent (name)
    , fadeDurationMs (fadeMilliseconds)
    , fadeOwner (owner)
{
    if (auto* host = AppHost::getInstance(); parent == nullptr && host != nullptr)
        parent = host->getMainComponent();

    if (parent != nullptr)
        parent->addAndMakeVisible (this);

    setRelativeBounds (*this, "0, 0, left + parent.width, top + parent.height");
    setAlpha (0.0f);

    auto* picture = new SxImageComponent();
    picture->setImage (getInterfaceImage ("activity-window2"), RectanglePlacement::stretchToFit);
    addAndMakeVisible (picture);
    setRelativeBounds (*picture, "parent.width * 0.5 - 118, parent.height * 0.45 - 84, left + 236, top + 169");

    auto* label = new Label ("SxAlertFadeMessageLabel", text);
    label->setFont (Font (26.0f));
    label->setColour (Label::textColourId, Colour (Palette::text));
    label->setJustificationType (Justification::centred);
    label->setSize (190, 40);
    picture->addAndMakeVisible (label);
    label->setCentreRelative (0.5f, 0.5f);

    startTimer (fadeInTimer, 1);
}

SxAlertFadeMessage::~SxAlertFadeMessage() { deleteAllChildren(); }

void SxAlertFadeMessage::mouseDown (const MouseEvent&) { delete this; }

void SxAlertFadeMessage::timerCallback (int timerID)
{
    stopTimer (timerID);

    if (timerID == fadeInTimer)
    {
        slideAnimator.fadeIn (this, fadeDurationMs);
        startTimer (fadeOutTimer, fadeDurationMs + 1500);
    }
    else if (timerID == fadeOutTimer)
    {
        slideAnimator.fadeOut (this, fadeDurationMs);
        startTimer (deleteTimer, fadeDurationMs);
    }
    else if (timerID == deleteTimer)
    {
        delete this;
    }
}
