#pragma once

#include "framework/widgets/dialogs/SxSlidingAlert.h"

/** Asks whether to apply the result to the host program, to quit, or neither. The owner is told with the Apply or the
    Quit button, or with the prompt itself after Cancel; only then does the prompt delete itself. */
class SxPluginAlertComponent : public SxSlidingAlert
{
public:
    SxPluginAlertComponent (const String& name, const String& title, const String& message,
                            SxControlChangedCallback* owner);

    void buttonClicked (Button*) override;
    bool keyPressed (const KeyPress&) override;

private:
    void timerCallback (int timerID) override;

    Button *promptApplyButton, *promptQuitButton, *promptCancelButton; /**< children */
    bool answered = false;
};
