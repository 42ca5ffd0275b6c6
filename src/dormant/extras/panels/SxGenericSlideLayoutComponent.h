#pragma once

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/base/SxControlChangedCallback.h"

class SxCheckbox;
class SxLayoutController;
class SxScroller;
class SxThreeImageButton;

/** A button that slides a panel of items in from the window's right edge. The owner adds its items to layoutController,
    makes this component the listener of their buttons and calls buildPanel. A derived class hears of a choice in
    handleAsyncUpdate: after the panel has closed, or at once when the user has switched auto-close off. */
class SxGenericSlideLayoutComponent : public SxComponent,
                                      public Button::Listener,
                                      public MultiTimer,
                                      public ChangeListener,
                                      public AsyncUpdater,
                                      public SxControlChangedCallback
{
public:
    SxGenericSlideLayoutComponent (const String& name, const String& caption);
    ~SxGenericSlideLayoutComponent() override;

    /** Only the first call counts. */
    void buildPanel();

    // Neither does anything while the panel slides.
    void openPanel();
    void closePanel();
    bool isOpen() const { return open; }

    void buttonClicked (Button*) override;
    void controlChanged (Component*) override;
    void timerCallback (int timerId) override;
    void handleAsyncUpdate() override {}
    void changeListenerCallback (ChangeBroadcaster*) override {}

    SxLayoutController* layoutController; // owned

    // Settings, assigned before buildPanel
    bool fillInside = false; // the content is as high as the panel
    String title { "null" }, caption;

    // Null until the panel is built. The container is owned, and a child of the main component once it has opened.
    SxThreeImageButton* closedButton = nullptr;
    SafePointer<SxComponent> container;
    SxScroller* scroller = nullptr;
    SxComponent* insideComponent = nullptr;
    SxCheckbox* autoCloseCheckbox = nullptr;

private:
    void addFrame();
    void addCloseControls();
    void addContent();
    void slideIn();
    void slideBy (int distance, int easingType);
    void itemChosen();
    void endModalState();

    bool open = false;
    Point<int> savedScrollPosition;
    EaseComponentAnimator animator;
};
