#include "framework/widgets/panels/SxScroller.h"

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/looks/SxScrollerLookAndFeel.h"

namespace
{
constexpr int animationTimer = 1000;
constexpr int animationMs = 400;
constexpr int dragThreshold = 8;

/** Controls that need the drag for themselves. */
bool keepsDragsToItself (const Component* component)
{
    for (auto* c = component; c != nullptr; c = c->getParentComponent())
        if (dynamic_cast<const Slider*> (c) != nullptr || dynamic_cast<const ScrollBar*> (c) != nullptr
            || dynamic_cast<const TextEditor*> (c) != nullptr)
            return true;

    return false;
}
}

SxScroller::SxScroller (const String& name)
    : Viewport (name)
    , look (std::make_unique<SxScrollerLookAndFeel>())
{
    setLookAndFeel (look.get());
    setScrollOnDragMode (ScrollOnDragMode::never);
}

SxScroller::~SxScroller() { setLookAndFeel (nullptr); }

Point<int> SxScroller::furthestPosition() const
{
    auto* content = getViewedComponent();

    if (content == nullptr)
        return {};

    return { jmax (0, content->getWidth() - getMaximumVisibleWidth()),
             jmax (0, content->getHeight() - getMaximumVisibleHeight()) };
}

void SxScroller::visibleAreaChanged (const Rectangle<int>&)
{
    if (callback != nullptr)
        callback->scrollerVisibleAreaChanged (this);
}

void SxScroller::mouseDown (const MouseEvent& e)
{
    Viewport::mouseDown (e);
    stopTimer (animationTimer);
    dragged = false;
    pressScrolls = ! keepsDragsToItself (e.originalComponent);
    pressPosition = e.getScreenPosition();
    viewAtPress = getViewPosition();
}

void SxScroller::mouseDrag (const MouseEvent& e)
{
    auto furthest = furthestPosition();

    if (! dragScrollEnabled || ! pressScrolls || (dragScrollsHorizontally ? furthest.x : furthest.y) == 0)
        return;

    auto moved = e.getScreenPosition() - pressPosition;

    if (std::abs (dragScrollsHorizontally ? moved.x : moved.y) > dragThreshold)
        dragged = true;

    // The button travels with the pointer; it clicks when it is let go while it is down.
    if (auto* button = dynamic_cast<Button*> (e.originalComponent); button != nullptr && dragged)
        button->setState (Button::buttonNormal);

    if (dragged && dragScrollsHorizontally)
        setViewPosition (jlimit (0, furthest.x, viewAtPress.x - moved.x), getViewPositionY());
    else if (dragged)
        setViewPosition (getViewPositionX(), jlimit (0, furthest.y, viewAtPress.y - moved.y));
}

void SxScroller::mouseWheelMove (const MouseEvent& e, const MouseWheelDetails& wheel)
{
    if (! wheelScrollsHorizontally)
    {
        Viewport::mouseWheelMove (e, wheel);
        return;
    }

    // Events of nested controls arrive twice, as listener and through the parents: the second way is enough.
    if (e.eventComponent != this || getViewedComponent() == nullptr)
        return;

    stopTimer (animationTimer);
    auto delta = std::abs (wheel.deltaX) > std::abs (wheel.deltaY) ? wheel.deltaX : wheel.deltaY;
    setViewPosition (jlimit (0, furthestPosition().x, getViewPositionX() - roundToInt (delta * 100.0f)),
                     getViewPositionY());
}

bool SxScroller::scrollToAnimated (Point<int> target, bool keepX, bool keepY)
{
    if (getViewedComponent() == nullptr)
        return false;

    auto furthest = furthestPosition();
    auto position = getViewPosition();
    Point<int> end (keepX ? position.x : jlimit (0, furthest.x, target.x),
                    keepY ? position.y : jlimit (0, furthest.y, target.y));

    if (end == position)
        return false;

    animationStart = position;
    animationEnd = end;
    animationStartTime = Time::getMillisecondCounter();
    startTimer (animationTimer, 30);
    return true;
}

void SxScroller::timerCallback (int)
{
    auto elapsed = (float) (Time::getMillisecondCounter() - animationStartTime);

    if (elapsed >= (float) animationMs)
    {
        stopTimer (animationTimer);
        setViewPosition (animationEnd);
        return;
    }

    auto eased = [elapsed] (int from, int to)
    { return roundToInt (easeValue (1, elapsed, (float) from, (float) (to - from), (float) animationMs)); };

    setViewPosition (eased (animationStart.x, animationEnd.x), eased (animationStart.y, animationEnd.y));
}
