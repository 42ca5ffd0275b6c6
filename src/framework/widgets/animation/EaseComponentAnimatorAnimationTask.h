#pragma once

#include "framework/core/toolkit.h"

/** One component on its way. */
class EaseComponentAnimatorAnimationTask
{
public:
    explicit EaseComponentAnimatorAnimationTask (Component*);
    virtual ~EaseComponentAnimatorAnimationTask();

    /** Starts from where the component is now. */
    virtual void reset (const Rectangle<int>& finalBounds, float finalAlpha, int milliseconds, bool useProxy,
                        int easingType);

    /** One step; false when the way is over. */
    virtual bool update (int elapsedMilliseconds);
    virtual void moveToFinalDestination();

    Component* getComponent() const { return component; }
    Rectangle<int> getDestination() const { return destination; }

protected:
    float ease (double start, double end) const;
    virtual Rectangle<int> getBoundsNow() const;
    virtual Rectangle<int> getFinalBounds() const { return destination; }
    /** Whether a way that ends in a swing is over when it meets its end for the first time. */
    virtual bool endsOnArrival() const { return true; }

    double left = 0, top = 0, right = 0, bottom = 0;
    Rectangle<int> destination;

private:
    class ProxyComponent;

    Component::SafePointer<Component> component;
    Component::SafePointer<Component> proxy; /**< ours, unless the parent has deleted it */
    double destinationAlpha = 1, startAlpha = 1;
    int msElapsed = 0, msTotal = 1, easingType = 0;
    bool isMoving = false, isChangingAlpha = false;
};
