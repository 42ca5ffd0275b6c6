#include "framework/widgets/animation/EaseComponentAnimatorLinkedBottomToTopComponent.h"

#include "framework/widgets/animation/EaseComponentAnimatorLinkedBottomToTopComponentAnimationTask.h"

void EaseComponentAnimatorLinkedBottomToTopComponent::animateLinkedComponent (Component* component,
                                                                              const Rectangle<int>& finalBounds,
                                                                              float finalAlpha, int milliseconds,
                                                                              bool useProxy, double, double,
                                                                              int easingType, Component* linked)
{
    if (component == nullptr)
        return;

    if (findTaskFor (component) == nullptr)
        addTask (std::make_shared<EaseComponentAnimatorLinkedBottomToTopComponentAnimationTask> (component, linked));

    findTaskFor (component)->reset (finalBounds, finalAlpha, milliseconds, useProxy, easingType);
    startTicking();
}
