#include "framework/widgets/panels/SxSlideInComponent.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/panels/SxPanelComponent.h"

enum
{
    slideInTimer = 50,
    pinTimer = 51,
    dismissedTimer = 200,
    closedTimer = 201
};

SxSlideInComponent::SxSlideInComponent (const String& name, SxSlideInComponentCallback* callback)
    : SxComponent (name)
    , owner (callback)
{
}

SxSlideInComponent::~SxSlideInComponent() = default;

void SxSlideInComponent::showContent (const String& title, Component* content, const String& closeCaption,
                                      bool overTabs)
{
    auto* host = AppHost::getInstance();

    if (host != nullptr)
        if (auto* parent = overTabs ? host->getMainTabController() : host->getEffectControlPanel())
            parent->addAndMakeVisible (this);

    setRelativeBounds (*this, "parent.width, 0, left + parent.width, top+parent.height");

    panel = new SxPanelComponent (false, true);
    addAndMakeVisible (panel);
    setRelativeBounds (*panel, "0, 0, left + parent.width, top + parent.height");
    panel->setTitle (title);
    panel->buildFrame();

    inside = new SxComponent ("PanelInsideComponent");
    addAndMakeVisible (inside);
    setRelativeBounds (*inside, "0, 33, parent.width, parent.height - 33");

    if (content != nullptr)
        inside->addAndMakeVisible (content);

    auto* closeButton = new SxThreeImageButton ("closeButton", closeCaption, false);
    addAndMakeVisible (closeButton);
    setRelativeBounds (*closeButton, "(parent.width / 2) - (100 / 2), parent.height - 30, left + 100, top + 23");
    closeButton->addListener (this);

    startTimer (slideInTimer, 100);

    if (host != nullptr)
        host->beginModalPanel (this, 0);
}

void SxSlideInComponent::slideOut() { leave (closedTimer); }
void SxSlideInComponent::mouseUpAttemptWhenModal() { leave (dismissedTimer); }

void SxSlideInComponent::leave (int reportTimer)
{
    stopTimer (slideInTimer);
    stopTimer (pinTimer);
    animator.animateComponent (this, getLocalBounds().withX (getWidth() + 1), 1.0f, 500, false, 1.0, 1.0, easeEnter);
    startTimer (reportTimer, 550);
}

void SxSlideInComponent::buttonClicked (Button* button)
{
    if (button->getName() == "closeButton")
        slideOut();
}

void SxSlideInComponent::timerCallback (int timerID)
{
    stopTimer (timerID);
    auto* host = AppHost::getInstance();

    if (timerID == slideInTimer)
    {
        animator.animateComponent (this, getLocalBounds(), 1.0f, 300, false, 1.0, 1.0, easeEnter);
        startTimer (pinTimer, 350);
    }
    else if (timerID == pinTimer)
    {
        auto* column = host != nullptr ? host->getEffectControlPanel() : nullptr;
        setRelativeBounds (*this, String::formatted ("parent.width - %d, 0, left + parent.width, top+parent.height",
                                                     column != nullptr ? column->getWidth() : getWidth()));
    }
    else if (timerID == dismissedTimer || timerID == closedTimer)
    {
        const SafePointer<SxSlideInComponent> self (this);
        stopTimer (dismissedTimer);
        stopTimer (closedTimer);

        if (owner != nullptr && timerID == closedTimer)
            owner->slideInClosed (this);
        else if (owner != nullptr)
            owner->slideInDismissed (this);

        if (self == nullptr)
            return;

        if (host != nullptr)
            host->endModalPanel (this);

        delete self.getComponent();
    }
}
