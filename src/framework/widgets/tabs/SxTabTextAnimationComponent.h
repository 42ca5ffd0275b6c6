#pragma once

#include "framework/widgets/base/SxComponent.h"

class SxImageComponent;
class SxLabel;

/** A short text that floats above a clicked tab and fades away. It deletes itself afterwards. */
class SxTabTextAnimationComponent : public SxComponent, public MultiTimer
{
public:
    /** Adds its picture to the main component. */
    SxTabTextAnimationComponent();
    ~SxTabTextAnimationComponent() override;

    virtual void setText (const String&);
    virtual void fadeIn (int milliseconds);
    virtual void fadeOut (int milliseconds);

    /** Inside the main component, above the target. */
    virtual void placeAbove (Component& target, int verticalOffset);

    void timerCallback (int timerID) override;

private:
    Component::SafePointer<Component> background; // child of the main component
    SxLabel* label;                               // child of the background
    ComponentAnimator animator;
};
