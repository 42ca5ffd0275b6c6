#include "framework/widgets/dialogs/SxAlertComponent.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/DialogButton.h"
#include "framework/widgets/dialogs/SxAlertPaintComponent.h"

enum
{
    reportTimer = 2,
    deleteTimer = 3
};

SxAlertComponent::SxAlertComponent (const String& name, const String& title, const String& message,
                                    SxControlChangedCallback* owner, int)
    : SxSlidingAlert (name, owner)
{
    addIcon ("20, 55, left + 120, top + 120");
    addText (title, "(parent.width / 2) - (190 / 2), 35, left + 190, top + 23", Justification::centred);

    auto* messageView = new SxAlertPaintComponent();
    messageView->messageText = message;
    addAndMakeVisible (messageView);
    setRelativeBounds (*messageView, "150, 55, left + parent.width - 150 - 15, top + 90");

    doneButton = addDialogButton (*this, "sxAlertDoneButton", "doneLabel", "OK", true);
    doneButton->addListener (this);
    setRelativeBounds (*doneButton, "(parent.width / 2) - (97 / 2), parent.height - 31 - 20, left + 97, top + 31");

    slideIn (doneButton);
}

void SxAlertComponent::buttonClicked (Button*)
{
    if (isSliding() || isTimerRunning (deleteTimer))
        return;

    slideOut();
    startTimer (reportTimer, slideMilliseconds);
    startTimer (deleteTimer, 2 * slideMilliseconds);
}

bool SxAlertComponent::keyPressed (const KeyPress& key)
{
    if (key != KeyPress::escapeKey && key != KeyPress::returnKey)
        return false;

    doneButton->triggerClick();
    return true;
}

void SxAlertComponent::timerCallback (int timerID)
{
    SxSlidingAlert::timerCallback (timerID);

    if (timerID == reportTimer)
    {
        endModalPanel();
        tellOwner (this);
    }
    else if (timerID == deleteTimer)
    {
        delete this;
    }
}
