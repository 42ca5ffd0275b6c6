#pragma once

#include "framework/widgets/animation/EaseComponentAnimator.h"

/** Animates components whose bottom edge stays on the top edge of another one, which may move as well. */
class EaseComponentAnimatorLinkedBottomToTopComponent : public EaseComponentAnimator
{
public:
    /** A component that is already on its way keeps the linked component it began with. */
    virtual void animateLinkedComponent (Component*, const Rectangle<int>& finalBounds, float finalAlpha,
                                         int milliseconds, bool useProxy, double startSpeed, double endSpeed,
                                         int easingType, Component* linked);
};
