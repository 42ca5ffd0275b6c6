#pragma once

#include "framework/widgets/dialogs/SxSlidingAlert.h"

/** A notice with an "OK" button. Once it is out of view the owner is told with the alert as control, by whose component
    name it recognises the notice; the alert deletes itself soon after. */
class SxAlertComponent : public SxSlidingAlert
{
public:
    /** The owner may be null. The style has no effect. */
    SxAlertComponent (const String& name, const String& title, const String& message, SxControlChangedCallback* owner,
                      int style = 0);

    void buttonClicked (Button*) override;
    bool keyPressed (const KeyPress&) override;

private:
    void timerCallback (int timerID) override;

    Button* doneButton; /**< child */
};
