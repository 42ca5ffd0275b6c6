#include "framework/widgets/tabs/SxTabTextAnimationComponent.h"

#include "framework/widgets/fields/SxLabel.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/pictures/SxImageComponent.h"

namespace
{
constexpr int holdTimer = 101, endTimer = 103;
constexpr int holdMs = 1000, fadeMs = 300;
constexpr int height = 20, margin = 30;
}

SxTabTextAnimationComponent::SxTabTextAnimationComponent()
{
    auto* picture = new SxImageComponent();
    background = picture;
    picture->setImagePlacement (RectanglePlacement::stretchToFit);
    picture->setImageFile ("activity-window_small");
    picture->setSize (150, height);
    picture->setAlpha (0);
    picture->setInterceptsMouseClicks (false, false);

    label = new SxLabel ("SxTabControllerMessageLabel", {});
    label->setFont (Font (12.0f));
    label->setColour (Label::textColourId, Colour (Palette::text));
    label->setJustificationType (Justification::centred);
    label->setSize (190, 40);
    picture->addAndMakeVisible (label);

    if (auto* host = AppHost::getInstance())
        if (auto* parent = host->getMainComponent())
            parent->addAndMakeVisible (picture);
}

SxTabTextAnimationComponent::~SxTabTextAnimationComponent() { delete background.getComponent(); }

void SxTabTextAnimationComponent::setText (const String& text)
{
    if (background != nullptr)
        label->setText (text, dontSendNotification);
}

void SxTabTextAnimationComponent::placeAbove (Component& target, int verticalOffset)
{
    auto* parent = background != nullptr ? background->getParentComponent() : nullptr;

    if (parent == nullptr)
        return;

    const auto width = label->getRequiredWidth() + margin;
    const auto area = parent->getLocalArea (&target, target.getLocalBounds());
    const auto x = jmax (0, jmin (area.getX() + area.getWidth() / 2 - width / 2, parent->getWidth() - width));
    background->setBounds (x, area.getY() + verticalOffset - height - 4, width, height);
    label->setCentreRelative (0.5f, 0.5f);
}

void SxTabTextAnimationComponent::fadeIn (int milliseconds)
{
    stopTimer (endTimer);

    if (background != nullptr)
        animator.animateComponent (background, background->getBounds(), 1.0f, milliseconds, false, 1.0, 1.0);

    startTimer (holdTimer, milliseconds + holdMs);
}

void SxTabTextAnimationComponent::fadeOut (int milliseconds)
{
    if (background != nullptr)
        animator.fadeOut (background, milliseconds);

    startTimer (endTimer, milliseconds + 50);
}

void SxTabTextAnimationComponent::timerCallback (int timerID)
{
    stopTimer (timerID);

    if (timerID == holdTimer)
        fadeOut (fadeMs);
    else
        MessageManager::callAsync ([self = Component::SafePointer<SxTabTextAnimationComponent> (this)]
                                   { delete self.getComponent(); });
}
