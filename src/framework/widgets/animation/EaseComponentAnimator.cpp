#include "framework/widgets/animation/EaseComponentAnimator.h"

#include "framework/widgets/animation/EaseComponentAnimatorAnimationTask.h"

using Task = EaseComponentAnimatorAnimationTask;

EaseComponentAnimator::EaseComponentAnimator() = default;

EaseComponentAnimator::~EaseComponentAnimator()
{
    stopTimer();

    while (! tasks.empty())
        tasks.pop_back();
}

void EaseComponentAnimator::animateComponent (Component* component, const Rectangle<int>& finalBounds, float finalAlpha,
                                              int milliseconds, bool useProxy, double, double, int easingType)
{
    if (component == nullptr)
        return;

    component->setPositioner (nullptr);

    if (findTaskFor (component) == nullptr)
        addTask (std::make_shared<Task> (component));

    findTaskFor (component)->reset (finalBounds, finalAlpha, milliseconds, useProxy, easingType);
    startTicking();
}

void EaseComponentAnimator::addTask (std::shared_ptr<Task> task)
{
    tasks.push_back (std::move (task));
    sendChangeMessage();
}

void EaseComponentAnimator::startTicking()
{
    if (isTimerRunning())
        return;

    lastTime = Time::getMillisecondCounter();
    startTimer (10);
}

void EaseComponentAnimator::timerCallback()
{
    const WeakReference<EaseComponentAnimator> self (this);
    const auto now = Time::getMillisecondCounter();
    const auto elapsed = (int) (now - lastTime);
    lastTime = now;

    // moving a component can start and cancel animations, or delete the animator's owner
    const auto running = tasks;

    for (auto task = running.rbegin(); task != running.rend(); ++task)
    {
        if (std::find (tasks.begin(), tasks.end(), *task) == tasks.end())
            continue;

        const auto goesOn = (*task)->update (elapsed);

        if (self == nullptr)
            return;

        const auto position = std::find (tasks.begin(), tasks.end(), *task);

        if (! goesOn && position != tasks.end())
        {
            tasks.erase (position);
            sendChangeMessage();
        }
    }

    if (tasks.empty())
        stopTimer();
}

Task* EaseComponentAnimator::findTaskFor (const Component* component) const
{
    for (auto task = tasks.rbegin(); task != tasks.rend(); ++task)
        if (component != nullptr && (*task)->getComponent() == component)
            return task->get();

    return nullptr;
}

void EaseComponentAnimator::cancelAnimation (Component* component, bool moveToFinalDestination)
{
    const auto position = std::find_if (tasks.begin(), tasks.end(),
                                        [&] (const auto& task) { return task.get() == findTaskFor (component); });

    if (position == tasks.end())
        return;

    const auto task = *position;
    tasks.erase (position);
    sendChangeMessage();

    if (moveToFinalDestination)
        task->moveToFinalDestination();
}

void EaseComponentAnimator::cancelAllAnimations (bool moveToFinalDestination)
{
    if (tasks.empty())
        return;

    const auto cancelled = std::exchange (tasks, {});
    sendChangeMessage();

    if (moveToFinalDestination)
        for (auto task = cancelled.rbegin(); task != cancelled.rend(); ++task)
            (*task)->moveToFinalDestination();
}

Rectangle<int> EaseComponentAnimator::getComponentDestination (Component* component) const
{
    if (auto* task = findTaskFor (component))
        return task->getDestination();

    return component != nullptr ? component->getBounds() : Rectangle<int>();
}

bool EaseComponentAnimator::isAnimating (const Component* component) const
{
    return findTaskFor (component) != nullptr;
}

void EaseComponentAnimator::fadeOut (Component* component, int milliseconds)
{
    if (component == nullptr)
        return;

    if (component->isShowing() && milliseconds > 0)
        animateComponent (component, getComponentDestination (component), 0.0f, milliseconds, true, 1.0, 1.0,
                          easeFadeOut);

    component->setVisible (false);
}

void EaseComponentAnimator::fadeIn (Component* component, int milliseconds)
{
    if (component == nullptr || (component->isVisible() && component->getAlpha() == 1.0f))
        return;

    component->setAlpha (0.0f);
    component->setVisible (true);
    animateComponent (component, getComponentDestination (component), 1.0f, milliseconds, false, 1.0, 1.0, easeFadeIn);
}
