#include "framework/widgets/panels/SxLayoutComponent.h"

#include "framework/widgets/animation/EaseComponentAnimator.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/panels/SxLayoutController.h"
#include "framework/widgets/panels/SxScroller.h"

namespace
{
constexpr int spaceBelowContent = 5;
constexpr int scrollBarRoom = 8;

Rectangle<int> controllerBounds (bool fullWidth, int innerWidth, int height)
{
    return fullWidth ? Rectangle<int> (0, 0, innerWidth, height) : Rectangle<int> (5, 0, innerWidth - 13, height);
}
}

SxLayoutComponent::SxLayoutComponent (bool fullWidthToUse, bool showScrollBarToUse)
    : fullWidth (fullWidthToUse)
    , showScrollBar (showScrollBarToUse)
    , animator (std::make_unique<EaseComponentAnimator>())
{
    SxLayoutComponent::resetContent (10, 10);
}

SxLayoutComponent::~SxLayoutComponent()
{
    animator->cancelAllAnimations (false);
    deleteAllChildren();
}

void SxLayoutComponent::resetContent (int spacing, int topMargin)
{
    animator->cancelAllAnimations (false);
    delete scroller; // with the inner component, the controller and all controls
    controller = nullptr;
    registered.clear();

    scroller = new SxScroller ("SxLayoutComponentScroller");
    scroller->addMouseListener (this, true);
    scroller->setInterceptsMouseClicks (true, true);
    addAndMakeVisible (scroller);
    setRelativeBounds (*scroller, "0, 0, left + parent.width, top +parent.height");
    scroller->setScrollBarsShown (showScrollBar, false);
    scroller->setScrollBarThickness (10);
    scroller->dragScrollsHorizontally = false;
    scroller->dragScrollEnabled = showScrollBar;

    inner = new SxComponent ("SxLayoutComponentScrollerInsideComponent");
    scroller->setViewedComponent (inner, true);
    inner->addMouseListener (scroller, true);

    controller = new SxLayoutController (spacing);
    controller->topMargin = topMargin;
    inner->addAndMakeVisible (controller);

    SxLayoutComponent::relayout();
}

void SxLayoutComponent::layoutScroller()
{
    if (controller == nullptr) // while the content is being replaced
        return;

    auto height = controller->contentHeight + spaceBelowContent;
    auto width = scroller->getWidth() - (fullWidth ? 0 : scrollBarRoom);

    laidOutWidth = scroller->getWidth();
    inner->setPositioner (nullptr);
    controller->setPositioner (nullptr);
    inner->setSize (width, height);
    controller->setBounds (controllerBounds (fullWidth, inner->getWidth(), height));
}

// The controls follow the column's width.
void SxLayoutComponent::childBoundsChanged (Component* child)
{
    if (child == scroller && scroller->getWidth() != laidOutWidth)
        layoutScroller();
}

void SxLayoutComponent::relayout()
{
    controller->computeContentHeight (true);
    layoutScroller();
}

void SxLayoutComponent::layoutControls()
{
    controller->layoutPanels();
    relayout();
}

void SxLayoutComponent::switchLayout (int milliseconds, bool layOutAgain)
{
    animator->cancelAllAnimations (true);
    controller->applyPanelVisibility (milliseconds, layOutAgain);
    controller->computeContentHeight (true);
    inner->setPositioner (nullptr);
    controller->setPositioner (nullptr);

    auto height = controller->contentHeight + spaceBelowContent;

    if (inner->getHeight() < height || milliseconds == 0)
    {
        relayout();
        return;
    }

    // The content shrinks: it keeps its height while controls fade out, and follows them slowly.
    inner->setSize (scroller->getWidth() - (fullWidth ? 0 : scrollBarRoom), inner->getHeight());
    controller->setBounds (controllerBounds (fullWidth, inner->getWidth(), inner->getHeight()));

    for (auto* component : { inner, static_cast<SxComponent*> (controller) })
    {
        if (milliseconds + 400 <= 5)
            component->setSize (component->getWidth(), height);
        else
            animator->animateComponent (component, component->getBounds().withHeight (height), 1.0f, milliseconds + 400,
                                        false, 1.0, 1.0, 9);
    }
}

void SxLayoutComponent::registerControl (Component* control)
{
    if (dynamic_cast<SxUpdateComponent*> (control) != nullptr)
        registered.emplace_back (control);
}

void SxLayoutComponent::updateComponent()
{
    auto controls = registered; // a refresh may add or remove controls

    for (auto& control : controls)
        if (auto* refreshable = dynamic_cast<SxUpdateComponent*> (control.getComponent()))
            refreshable->updateComponent();
}

void SxLayoutComponent::addAndMakeVisible (Component* child, int zOrder)
{
    registerControl (child);
    Component::addAndMakeVisible (child, zOrder);
}

void SxLayoutComponent::addAndMakeVisible (Component& child, int zOrder) { addAndMakeVisible (&child, zOrder); }

void SxLayoutComponent::addControl (Component* control, bool keepsBounds)
{
    registerControl (control);
    controller->appendPanel (control, keepsBounds);
}

void SxLayoutComponent::removeControl (Component* control)
{
    registered.erase (std::remove_if (registered.begin(), registered.end(),
                                      [control] (auto& c) { return c == nullptr || c.getComponent() == control; }),
                      registered.end());
    controller->removePanel (control);
}

void SxLayoutComponent::addSxComponent (SxComponent* control, bool keepsBounds)
{
    registerControl (control);
    controller->addFullWidthPanel (control, keepsBounds);
}

void SxLayoutComponent::addControlPair (Component* left, Component* right, bool keepsBounds)
{
    registerControl (left);
    registerControl (right);
    controller->combinePanels (left, right, keepsBounds);
}

void SxLayoutComponent::insertControl (Component* control, Component* after, bool keepsBounds)
{
    registerControl (control);
    controller->insertPanelAfter (control, after, keepsBounds);
}

void SxLayoutComponent::insertControlBefore (Component* control, Component* before, bool keepsBounds)
{
    registerControl (control);
    controller->insertPanelBefore (control, before, keepsBounds);
}

void SxLayoutComponent::addControlAtTop (Component* control, bool keepsBounds)
{
    registerControl (control);
    controller->insertPanelAtTop (control, keepsBounds);
}

void SxLayoutComponent::clearControls() { controller->clearPanels(); }

void SxLayoutComponent::setControlTopSpace (Component* control, int pixels)
{
    controller->setPanelTopSpace (control, pixels);
}

void SxLayoutComponent::setControlBottomSpace (Component* control, int pixels)
{
    controller->setPanelBottomSpace (control, pixels);
}
