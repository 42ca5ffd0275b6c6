#pragma once

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/panels/LeaveAtEscape.h"
#include "framework/widgets/panels/SxSlideInComponentCallback.h"

class SxPanelComponent;

/** A modal side panel that slides in from the right over the effect panel or the tab pages, and out again at its close
    button, at a click beside it or at Escape. Create one with new; it deletes itself after telling the owner. */
class SxSlideInComponent : public SxComponent, public Button::Listener, public MultiTimer
{
public:
    SxSlideInComponent (const String& name, SxSlideInComponentCallback* owner);
    ~SxSlideInComponent() override;

    /** Builds the panel and slides it in; call it once. The content, which may be null, has its bounds already. */
    virtual void showContent (const String& title, Component* content, const String& closeCaption, bool overTabs);
    virtual void slideOut();

    void mouseUpAttemptWhenModal() override;
    bool keyPressed (const KeyPress& key) override { return leaveAtEscape (*this, key); }
    void buttonClicked (Button*) override;

protected:
    void timerCallback (int timerID) override;

private:
    void leave (int reportTimer);

    SxSlideInComponentCallback* owner; /**< not owned */
    EaseComponentAnimator animator;
    SxPanelComponent* panel = nullptr; /**< child */
    SxComponent* inside = nullptr;     /**< child */
};
