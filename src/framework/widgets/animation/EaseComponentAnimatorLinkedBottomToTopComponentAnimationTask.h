#pragma once

#include "framework/widgets/animation/EaseComponentAnimatorAnimationTask.h"

/** A component on its way whose bottom edge follows the top edge of another. */
class EaseComponentAnimatorLinkedBottomToTopComponentAnimationTask : public EaseComponentAnimatorAnimationTask
{
public:
    EaseComponentAnimatorLinkedBottomToTopComponentAnimationTask (Component* component, Component* linkedComponent)
        : EaseComponentAnimatorAnimationTask (component)
        , linked (linkedComponent)
    {
    }

protected:
    Rectangle<int> getBoundsNow() const override
    {
        return followLinked (Rectangle<int>::leftTopRightBottom ((int) ease (left, destination.getX()),
                                                                 (int) ease (top, destination.getY()),
                                                                 (int) ease (right, destination.getRight()), 0));
    }

    Rectangle<int> getFinalBounds() const override { return followLinked (destination); }
    bool endsOnArrival() const override { return false; }

private:
    Rectangle<int> followLinked (Rectangle<int> area) const
    {
        return linked != nullptr ? area.withHeight (jmax (0, linked->getY() - area.getY())) : area;
    }

    Component::SafePointer<Component> linked;
};
