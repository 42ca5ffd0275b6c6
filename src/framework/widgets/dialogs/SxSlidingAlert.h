#pragma once

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/dialogs/DialogFocus.h"

/** What the alerts have in common: 600 x 200, sliding down from the top edge of the main component, modal, and sliding
    away at the press of a button. Create one with new; it deletes itself. */
class SxSlidingAlert : public SxComponent, public Button::Listener, public MultiTimer, public SxControlChangedCallback
{
public:
    ~SxSlidingAlert() override;

protected:
    SxSlidingAlert (const String& name, SxControlChangedCallback* owner);

    void addIcon (const String& bounds);
    Label* addText (const String& text, const String& bounds, Justification);

    /** Shows the alert; Return presses that button. */
    void slideIn (Button* defaultButton);
    bool isSliding() const { return slideAnimator.isAnimating (this); }
    void slideOut();
    void endModalPanel();
    /** The owner may delete the alert in the call. */
    void tellOwner (Component* control);

    void timerCallback (int timerID) override;

    enum
    {
        pinTimer = 1,
        slideMilliseconds = 300
    };

private:
    EaseComponentAnimator slideAnimator;
    SxControlChangedCallback* alertOwner; /**< not owned, may be null */
    DialogFocus focus;
};
