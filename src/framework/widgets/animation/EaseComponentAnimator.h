#pragma once

#include "framework/core/toolkit.h"
#include "framework/widgets/animation/EaseValue.h"

class EaseComponentAnimatorAnimationTask;

/** Moves, resizes and fades components along the curves of easeValue. It sends a change message when an animation
    begins and each time one ends. Components may be deleted while they move. */
class EaseComponentAnimator : public ChangeBroadcaster, private Timer
{
public:
    EaseComponentAnimator();
    ~EaseComponentAnimator() override;

    /** Starts, or redirects, the animation of one component, whose expression bounds end here. With a proxy a picture
        of the component moves in its place. The speeds have no effect. */
    virtual void animateComponent (Component*, const Rectangle<int>& finalBounds, float finalAlpha, int milliseconds,
                                   bool useProxy, double startSpeed, double endSpeed, int easingType);

    /** Hides the component at once and lets a picture of it fade. */
    void fadeOut (Component*, int milliseconds);
    void fadeIn (Component*, int milliseconds);

    void cancelAnimation (Component*, bool moveToFinalDestination);
    void cancelAllAnimations (bool moveToFinalDestination);

    /** Where the component is going, or its present bounds. */
    Rectangle<int> getComponentDestination (Component*) const;
    bool isAnimating (const Component*) const;
    bool isAnyAnimating() const { return ! tasks.empty(); }

protected:
    EaseComponentAnimatorAnimationTask* findTaskFor (const Component*) const;
    void addTask (std::shared_ptr<EaseComponentAnimatorAnimationTask>);
    void startTicking();

private:
    void timerCallback() override;

    std::vector<std::shared_ptr<EaseComponentAnimatorAnimationTask>> tasks; /**< shared with a running step */
    uint32 lastTime = 0;

    JUCE_DECLARE_WEAK_REFERENCEABLE (EaseComponentAnimator)
};
