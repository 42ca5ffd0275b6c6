#include "dormant/extras/tools/SxCenterResizePlacementTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/core/ExpandBounds.h"
#include "framework/tools/PlacementHandles.h"
#include "framework/tools/SxPlacementToolCallback.h"
#include "framework/widgets/host/DocumentHost.h"

namespace
{
constexpr int nudgeTimer = 10081, nudgeReportMs = 1500;
constexpr float areaMargin = 25; // view pixels

/** Nearer to the centre, in pixels of the picture, a ratio of distances means nothing. */
constexpr float leastDistance = 1;

float angleAround (const SxPoint& centre, const SxPoint& point)
{
    return std::atan2 (point.x - centre.x, point.y - centre.y);
}

SxPoint directionOf (const KeyPress& key)
{
    const auto is = [&] (int code) { return key.isKeyCode (code) ? 1.0f : 0.0f; };
    return { is (KeyPress::rightKey) - is (KeyPress::leftKey), is (KeyPress::downKey) - is (KeyPress::upKey) };
}
}

SxCenterResizePlacementTool::SxCenterResizePlacementTool (const String& name, const Image& normal, const Image& over,
                                                          const Image& down)
    : SxPlacementTool (name, normal, over, down)
{
    itemSnapshot.updateCorners();
}

void SxCenterResizePlacementTool::setActive (bool on)
{
    endGesture();
    endNudging();
    pinchActive = false;

    const auto present = items();
    currentItem = present.empty() ? nullptr : present.front();

    if (currentItem != nullptr)
        selectItem (currentItem, false);

    SxPlacementTool::setActive (on);
}

bool SxCenterResizePlacementTool::hasCurrentItem() { return documentView != nullptr && stillExists (currentItem); }

bool SxCenterResizePlacementTool::handlesSeveralItems()
{
    return allowsMultipleSelection && getSelectedItems().size() > 1;
}

void SxCenterResizePlacementTool::takeSnapshots()
{
    currentItem->updateCorners();
    startTransform = itemSnapshot = *currentItem;
}

SxRect SxCenterResizePlacementTool::getItemArea()
{
    currentItem->updateCorners();
    return grownBounds (currentItem->getPixelBounds(), areaMargin / documentView->getZoom());
}

void SxCenterResizePlacementTool::showStep (SxRect area)
{
    expandBounds (area, getItemArea());

    if (liveItemUpdates)
        itemSource->itemTransformed (this, currentItem, std::exchange (itemSnapshot, *currentItem), false);

    if (itemSource->shouldRenderChange (this))
        requestRender (area, true);
    else
        repaintArea (area);
}

// The mouse

/** Starts a drag when the press is on the item or near one of its corners. */
bool SxCenterResizePlacementTool::grab (SxPlacement& item)
{
    currentItem = &item;
    item.updateCorners();

    for (int corner = 0; corner < 4; ++corner)
    {
        if (pointDistance (documentView->imageToView (item.getHandlePosition (corner)), pressPosition)
            < PlacementHandles::hitRadius)
        {
            dragMode = transformPress;
            startPointerAngle = angleAround (item.center, grabPoint);
            lastDistance = jmax (leastDistance, pointDistance (item.center, grabPoint));
            startOrientation = (float) item.orientation;
            return true;
        }
    }

    if (! item.contains (grabPoint))
        return false;

    dragMode = movePress;
    grabPoint = differenceOf (grabPoint, item.center);
    return true;
}

void SxCenterResizePlacementTool::canvasMouseDown (const MouseEvent& event)
{
    if (documentView == nullptr)
        return;

    endGesture();
    endNudging();
    const auto inputs = documentView->getActiveMouseEvents().size();

    if (inputs == 2)
    {
        pinchActive = true;
        return SxTool::canvasMouseDown (event);
    }

    if (inputs != 1 || pinchActive || items().empty())
        return;

    if (handlesSeveralItems())
        return SxPlacementTool::canvasMouseDown (event);

    pressPosition = viewPointOf (event);
    grabPoint = documentView->viewToImage (pressPosition);
    const auto selected = getSelectedItems();

    if (std::none_of (selected.begin(), selected.end(), [this] (SxPlacement* item) { return grab (*item); }))
    {
        if (auto* item = findItemAt (pressPosition); item != nullptr || clearsSelectionOnEmptyClick)
        {
            currentItem = item;
            selectItem (item, false);
        }
    }

    if (hasCurrentItem())
        takeSnapshots();
}

void SxCenterResizePlacementTool::moveItem (const SxPoint& pointer)
{
    const SxPoint centre = differenceOf (pointer, grabPoint), size = documentView->getImageSize();

    if (! keepCentreInImage || (centre.x > 0 && centre.x <= size.x && centre.y > 0 && centre.y <= size.y))
        currentItem->center = centre;
}

void SxCenterResizePlacementTool::scaleAndTurnItem (const SxPoint& pointer, bool turns)
{
    auto& item = *currentItem;

    if (const float distance = pointDistance (item.center, pointer); distance >= leastDistance)
    {
        const double ratio = (double) distance / std::exchange (lastDistance, distance);
        const float leastSide = 3 * std::trunc (PlacementHandles::hitRadius / documentView->getZoom());

        if (ratio >= 1 || jmax (item.scale.x, item.scale.y) * ratio >= leastSide)
            item.scale = { (float) (item.scale.x * ratio), (float) (item.scale.y * ratio) };
    }

    if (turns)
        item.orientation = startOrientation - (startPointerAngle - angleAround (item.center, pointer));
}

void SxCenterResizePlacementTool::canvasMouseDrag (const MouseEvent& event)
{
    if (pinchActive)
        return SxTool::canvasMouseDrag (event);

    if (handlesSeveralItems())
        return SxPlacementTool::canvasMouseDrag (event);

    if (dragMode == noPress || ! hasCurrentItem())
        return;

    const SxRect areaBefore = getItemArea();
    const SxPoint pointer = documentView->viewToImage (viewPointOf (event));

    if (dragMode == movePress)
        moveItem (pointer);
    else
        scaleAndTurnItem (pointer, ! event.mods.isShiftDown());

    showStep (areaBefore);
}

void SxCenterResizePlacementTool::endGesture()
{
    if (std::exchange (dragMode, noPress) == noPress || ! hasCurrentItem())
        return;

    itemSource->itemTransformed (this, currentItem, startTransform, true);

    const SxPoint size = documentView->getImageSize();
    requestRender ({ 0, 0, size.x - 1, size.y - 1 });
    repaintCanvas();
}

void SxCenterResizePlacementTool::canvasMouseUp (const MouseEvent& event)
{
    if (documentView == nullptr)
        return;

    if (! documentView->getActiveMouseEvents().empty())
        return SxTool::canvasMouseUp (event);

    pinchActive = false;

    // The base ends a press that it began, even if only one item is selected by now.
    if (pressMode != noPress)
        SxPlacementTool::canvasMouseUp (event);

    endGesture();
}

// Keys

void SxCenterResizePlacementTool::nudgeItem (const SxPoint& direction)
{
    const float step = ++nudgeCount > 20 ? 5.0f : 1.0f;
    stopTimer (nudgeTimer);

    if (! std::exchange (nudging, true))
        takeSnapshots();

    const SxRect areaBefore = getItemArea();
    currentItem->center = sumOf (currentItem->center, { direction.x * step, direction.y * step });
    showStep (areaBefore);
}

/** The selection may have changed by a gesture of the base, or by the owner. */
bool SxCenterResizePlacementTool::takeSelectedItem()
{
    const auto selected = getSelectedItems();

    if (std::find (selected.begin(), selected.end(), currentItem) == selected.end())
    {
        endNudging();
        currentItem = selected.empty() ? nullptr : selected.front();
    }

    return currentItem != nullptr;
}

bool SxCenterResizePlacementTool::canvasKeyPressed (const KeyPress& key)
{
    if (documentView == nullptr || ! takeSelectedItem())
        return false;

    if (key.isKeyCode (KeyPress::deleteKey) || key.isKeyCode (KeyPress::backspaceKey))
    {
        endGesture();
        endNudging();
        itemSource->deleteRequested (this);
        takeSelectedItem();
        return false;
    }

    const SxPoint direction = directionOf (key);

    if (! isZeroPoint (direction))
        nudgeItem (direction);

    return ! isZeroPoint (direction);
}

bool SxCenterResizePlacementTool::canvasKeyStateChanged (bool isKeyDown)
{
    if (isKeyDown || ! nudging)
        return false;

    nudgeCount = 0;
    startTimer (nudgeTimer, nudgeReportMs); // the base answers it with endNudging
    return true;
}

void SxCenterResizePlacementTool::endNudging()
{
    stopTimer (nudgeTimer);
    nudgeCount = 0;

    if (std::exchange (nudging, false) && hasCurrentItem())
        itemSource->itemTransformed (this, currentItem, std::exchange (itemSnapshot, *currentItem), true);
}
