#include "framework/widgets/dialogs/SxPluginAlertComponent.h"

#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/buttons/DialogButton.h"

enum
{
    cancelTimer = 2,
    deleteTimer = 3,
    quitTimer = 20
};

SxPluginAlertComponent::SxPluginAlertComponent (const String& name, const String& title, const String& message,
                                                SxControlChangedCallback* owner)
    : SxSlidingAlert (name, owner)
{
    addIcon ("40, 40, 170, 170");
    addText (title, "220, 35, left + 190, top + 23", Justification::left);
    addText (message, "220, 55, 600, top + 70", Justification::left);

    const auto add = [this] (const String& buttonName, const String& captionName, const String& caption, bool confirms,
                             const String& left)
    {
        auto* button = addDialogButton (*this, buttonName, captionName, caption, confirms);
        button->addListener (this);
        setRelativeBounds (*button, left + ", 135, left + 97, top + 31");
        return button;
    };

    promptApplyButton = add ("pluginQuitAlertApplyButton", "doneLabel", "Apply", true, "parent.width - 97 - 30");
    promptQuitButton = add ("pluginQuitAlertQuitButton", "quitLabel", "Quit", false, "parent.width - 194 - 40");
    promptCancelButton = add ("pluginQuitAlertCancelButton", "cancelLabel", "Cancel", false, "0 + 194");

    slideIn (promptApplyButton);
}

void SxPluginAlertComponent::buttonClicked (Button* button)
{
    if (isSliding() || answered)
        return;

    answered = true;
    slideOut();
    endModalPanel();

    if (button == promptCancelButton)
    {
        startTimer (cancelTimer, slideMilliseconds);
        startTimer (deleteTimer, 2 * slideMilliseconds);
    }
    else if (button == promptQuitButton)
    {
        startTimer (quitTimer, slideMilliseconds);
    }
    else if (button == promptApplyButton)
    {
        tellOwner (promptApplyButton);
    }
}

bool SxPluginAlertComponent::keyPressed (const KeyPress& key)
{
    if (key != KeyPress::escapeKey && key != KeyPress::returnKey)
        return false;

    (key == KeyPress::escapeKey ? promptCancelButton : promptApplyButton)->triggerClick();
    return true;
}

void SxPluginAlertComponent::timerCallback (int timerID)
{
    SxSlidingAlert::timerCallback (timerID);

    if (timerID == cancelTimer)
        tellOwner (this);
    else if (timerID == quitTimer)
        tellOwner (promptQuitButton);
    else if (timerID == deleteTimer)
        delete this;
}
