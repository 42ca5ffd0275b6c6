#pragma once

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

/** A short notice that fades in over a parent, stays for a second and a half and fades out; a click beside its picture
    removes it at once. Create one with new; it deletes itself. */
class SxAlertFadeMessage : public SxComponent, public MultiTimer, public SxControlChangedCallback
{
public:
    /** Without a parent it covers the main component. The owner is never told anything. */
    SxAlertFadeMessage (const String& name, const String& text, SxControlChangedCallback* owner, int fadeMilliseconds,
                        Component* parent);
    ~SxAlertFadeMessage() override;

    void mouseDown (const MouseEvent&) override;

private:
    void timerCallback (int timerID) override;

    EaseComponentAnimator slideAnimator;
    int fadeDurationMs;
    SxControlChangedCallback* fadeOwner;
};
