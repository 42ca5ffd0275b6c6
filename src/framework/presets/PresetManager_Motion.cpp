#include "framework/presets/PresetManager.h"

#include "framework/presets/PanelParts.h"
#include "framework/presets/PresetImageList.h"
#include "framework/presets/PresetSegmentController.h"
#include "framework/presets/SxExpandTabButton.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"

// How the bar follows its dock, grows over the document, and slides in and out of the window.

namespace
{
constexpr int expandTabWidth = 60, expandTabHeight = 14;
constexpr int mostGridRows = 4;
constexpr int gridMargin = 9;
constexpr double expandMs = 200, collapseMs = 150;
constexpr int slideMs = 150;
constexpr int settleMs = 100; // after the window's last change of size

/** The next sibling from a component upwards (1) or downwards (-1) that is not one of a pair; null when there is none.
 */
Component* findSibling (Component& from, int direction, const Component* skipped, const Component* skippedToo)
{
    auto* parent = from.getParentComponent();

    for (int i = parent->getIndexOfChildComponent (&from) + direction;; i += direction)
        if (auto* sibling = parent->getChildComponent (i);
            sibling == nullptr || (sibling != skipped && sibling != skippedToo))
            return sibling;
}
}

void PresetManager::createDock()
{
    auto* parent = getParentComponent();

    if (parent == nullptr || dock != nullptr)
        return;

    dock = new Component ("presetBarDock");
    dock->setInterceptsMouseClicks (false, false);
    dock->setBounds (getBounds());
    dock->addComponentListener (this);
    parent->addChildComponent (dock);
    setComponentID ("presetManagerPanel");

    expandTab.deleteAndZero();
    expandTab = new SxExpandTabButton ("presetExpandTab");
    expandTab->setMouseClickGrabsKeyboardFocus (false);
    expandTab->addListener (this);
    parent->addAndMakeVisible (expandTab);

    setExpanded (false, false);
    showExpandTabState();
    applyExpansion();
}

Component* PresetManager::getDockComponent() { return dock != nullptr ? dock.getComponent() : this; }

void PresetManager::componentMovedOrResized (Component&, bool, bool)
{
    applyExpansion();

    // Also when the dock has only moved: a lower window has room for fewer rows.
    if (gridLayout)
        startTimer (layoutTimer, settleMs);
}

void PresetManager::componentBeingDeleted (Component& component) { component.removeComponentListener (this); }

// Expanding

int PresetManager::getExpandedHeight() const
{
    if (dock == nullptr || presetList == nullptr)
        return getHeight();

    auto* document = AppHost::getInstance() != nullptr ? AppHost::getInstance()->getDocumentHost() : nullptr;
    const bool liesUnderView =
        document != nullptr && document->getViewComponent().getParentComponent() == getParentComponent();
    const int room = dock->getBottom() - expandTabHeight - (liesUnderView ? document->getViewComponent().getY() : 0);

    const int fixed = applicationRowHeight + getTabRowCount() * tabHeight + gridMargin;
    const int rowHeight = PresetImageList::gridRowHeight (presetList->gridCellSize);
    const int rows = jlimit (1, mostGridRows, (room - fixed) / rowHeight);
    return jmax (dock->getHeight(), jmin (fixed + rows * rowHeight, room));
}

void PresetManager::applyExpansion()
{
    if (dock == nullptr)
        return;

    const int growth = roundToInt ((float) (getExpandedHeight() - dock->getHeight()) * fraction);
    setBounds (dock->getBounds().withTop (dock->getY() - growth));

    if (expandTab == nullptr)
        return;

    expandTab->setBounds (getBounds().getCentreX() - expandTabWidth / 2, getY() - expandTabHeight, expandTabWidth,
                          expandTabHeight);
    expandTab->setVisible (getParentComponent() != nullptr && dock->getY() < getParentHeight());
}

void PresetManager::showExpandTabState()
{
    if (expandTab != nullptr)
        expandTab->setShowsMore (! expanded, expanded ? "Show fewer presets" : "Show more presets");
}

void PresetManager::setExpanded (bool shouldBeExpanded, bool animated)
{
    if (dock == nullptr || presetList == nullptr)
        return;

    if (shouldBeExpanded == expanded && (animated || ! isTimerRunning (expansionTimer)))
        return;

    expanded = shouldBeExpanded;
    showExpandTabState();

    if (expanded && ! gridLayout)
        setGridLayout (true);

    if (expanded)
        raiseAboveSiblings();

    startFraction = fraction;
    startTimeMs = Time::getMillisecondCounterHiRes();
    animated ? startTimer (expansionTimer, 16) : finishExpansion();
}

void PresetManager::animateExpansion()
{
    const auto left = 1 - (Time::getMillisecondCounterHiRes() - startTimeMs) / (expanded ? expandMs : collapseMs);

    if (left <= 0)
        return finishExpansion();

    fraction = jmap (1 - (float) (left * left * left), startFraction, expanded ? 1.0f : 0.0f);
    applyExpansion();
}

void PresetManager::finishExpansion()
{
    stopTimer (expansionTimer);
    fraction = expanded ? 1.0f : 0.0f;
    applyExpansion();

    if (expanded)
        return;

    settleLayout();
    restoreZOrder();

    if (pendingPresetPath.isNotEmpty())
        startTimer (applyTimer, 30);
}

void PresetManager::collapseForComponent (Component* component)
{
    if (dock == nullptr || ! (expanded || raised) || component == nullptr || component == this || isParentOf (component)
        || dynamic_cast<CallOutBox*> (component) != nullptr)
        return;

    expanded = false;
    fraction = 0;
    stopTimer (expansionTimer);
    showExpandTabState();
    applyExpansion();
    restoreZOrder();

    // Later, since a click on a thumbnail may have brought the component up.
    startTimer (layoutTimer, 1);

    if (pendingPresetPath.isNotEmpty())
        startTimer (applyTimer, 30);
}

/** Makes the grid fit the window again, or leaves it once the bar has collapsed. */
void PresetManager::settleLayout()
{
    if (! gridLayout)
        return;

    if (isTimerRunning (expansionTimer) || presetList->isEditMode())
        startTimer (layoutTimer, settleMs);
    else
        setGridLayout (expanded);
}

void PresetManager::setGridLayout (bool isGrid)
{
    gridLayout = presetList->gridLayout = isGrid;
    refreshExpandedLayout();

    if (const int tab = categoryRow->getSelectedSegment(); ! isGrid && tab >= 0)
        tabScroller->setViewPosition (categoryRow->tabs[(size_t) tab].button->getBounds().getCentreX()
                                          - tabScroller->getMaximumVisibleWidth() / 2,
                                      0);

    presetList->rebuild();
    presetList->showSelectedPreset();
}

// The order among the siblings

void PresetManager::raiseAboveSiblings()
{
    if (raised || getParentComponent() == nullptr || expandTab == nullptr)
        return;

    raised = true;
    siblingBelowBar = findSibling (*this, -1, this, expandTab);
    siblingBelowTab = findSibling (*expandTab, -1, this, expandTab);
    toFront (false);
    expandTab->toFront (false);
}

void PresetManager::restoreZOrder()
{
    if (! std::exchange (raised, false) || getParentComponent() == nullptr || expandTab == nullptr)
        return;

    const auto putAbove = [this] (Component& component, Component* below)
    {
        if (below == nullptr || below->getParentComponent() != getParentComponent())
            component.toBack();
        else if (auto* above = findSibling (*below, 1, this, expandTab))
            component.toBehind (above);
        else
            component.toFront (false);
    };

    putAbove (*this, siblingBelowBar);
    putAbove (*expandTab, siblingBelowTab);
}

// While the bar is disabled a panel is up, and the tab would show through it.
void PresetManager::bringExpandTabToFront()
{
    if (expandTab != nullptr && ! raised && enabled)
        expandTab->toFront (false);
}

// Sliding

void PresetManager::slideOpen() { slide (true); }

void PresetManager::slideClosed()
{
    setExpanded (false, false);
    slide (false);
}

void PresetManager::slide (bool opens)
{
    auto* target = getDockComponent();

    if (animator.isAnimating (target))
        return;

    const int top = target->getParentHeight() - (opens ? target->getHeight() : 0);
    target->setPositioner (nullptr);
    animator.animateComponent (target, target->getBounds().withY (top), 1.0f, slideMs, false, 0.5, 0.5, opens ? 1 : 0);
    startTimer (opens ? openedTimer : closedTimer, slideMs);

    if (opens && showButton != nullptr)
        showButton->setAlpha (0);
}

void PresetManager::finishSlide (bool isOpen)
{
    auto* target = getDockComponent();
    animator.cancelAnimation (target, true); // on the way the height is rounded
    const String height (target->getHeight());
    setRelativeBounds (*target,
                       "0, parent.height" + (isOpen ? " - " + height : "") + ", left + parent.width, top + " + height);

    if (auto* settings = findUserSettings())
    {
        settings->setValue ("PresetManagerOpened", isOpen ? var (true) : var (String()));
        settings->saveIfNeeded();
    }
}
