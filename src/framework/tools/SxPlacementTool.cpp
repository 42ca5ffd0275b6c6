#include "framework/tools/SxPlacementTool.h"

#include "framework/core/ExpandBounds.h"
#include "framework/tools/PlacementHandles.h"
#include "framework/tools/SxFunItem.h"
#include "framework/tools/SxPlacementToolCallback.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"

namespace
{
constexpr int nudgeTimer = 10081;

void takePlaceOf (SxPlacement& item, const SxPlacement& place)
{
    item.center = place.center;
    item.scale = place.scale;
    item.orientation = place.orientation;
    item.updateCorners();
}
}

bool SxPlacementTool::isAtPlace (const SxPlacement& item, const SxPlacement& place)
{
    return item.center.x == place.center.x && item.center.y == place.center.y && item.scale.x == place.scale.x
           && item.scale.y == place.scale.y && item.orientation == place.orientation;
}

SxPlacementTool::~SxPlacementTool() { stopTimer (nudgeTimer); }

// Items and selection

std::vector<SxPlacement*> SxPlacementTool::items()
{
    return itemSource != nullptr ? itemSource->getItems (this) : std::vector<SxPlacement*>();
}

bool SxPlacementTool::stillExists (SxPlacement* item)
{
    const auto present = items();
    return std::find (present.begin(), present.end(), item) != present.end();
}

std::vector<SxPlacement*> SxPlacementTool::getSelectedItems()
{
    auto selected = items();
    selected.erase (
        std::remove_if (selected.begin(), selected.end(), [] (SxPlacement* item) { return ! item->isSelected; }),
        selected.end());
    return selected;
}

std::vector<SxPlacement*> SxPlacementTool::selectedMovableItems()
{
    auto movable = getSelectedItems();
    movable.erase (
        std::remove_if (movable.begin(), movable.end(), [this] (SxPlacement* item) { return ! isMovable (item); }),
        movable.end());
    return movable;
}

void SxPlacementTool::applySelection (SxPlacement* item, bool extend)
{
    for (auto* other : items())
        if (other == item || ! extend)
            other->isSelected = other == item;
}

void SxPlacementTool::selectItem (SxPlacement* item, bool extend)
{
    applySelection (item, extend && allowsMultipleSelection);

    const auto present = items();
    const auto place = std::find (present.begin(), present.end(), item);
    selectedIndex = place == present.end() ? -1 : (int) (place - present.begin());
    repaintCanvas();
}

SxPlacement* SxPlacementTool::findItemAt (const SxPoint& viewPosition)
{
    const SxPoint position = documentView->viewToImage (viewPosition);
    const auto present = items();
    const auto topmost = std::find_if (present.rbegin(), present.rend(),
                                       [&] (SxPlacement* item)
                                       {
                                           item->updateCorners();
                                           return item->contains (position);
                                       });
    return topmost == present.rend() ? nullptr : *topmost;
}

void SxPlacementTool::selectAt (const SxPoint& viewPosition, bool extend)
{
    auto* item = findItemAt (viewPosition);

    if (item != nullptr || (clearsSelectionOnEmptyClick && ! extend))
        selectItem (item, extend);
}

/** What the handles belong to: the selected item, or the box around several. */
bool SxPlacementTool::findFrame (SxPlacement& frame)
{
    const auto movable = selectedMovableItems();

    if (movable.size() == 1)
    {
        frame = *movable.front();
        frame.updateCorners();
        return true;
    }

    SxRect box = kUnsetRect;

    for (auto* item : movable)
        expandBounds (box, item->getPixelBounds());

    const SxPoint size (jmax (1.0f, box.right - box.left + 1), jmax (1.0f, box.bottom - box.top + 1));
    frame = SxPlacement ({ box.left + size.x / 2, box.top + size.y / 2 }, size);
    return ! movable.empty();
}

// Gestures

std::vector<SxPlacementTool::Moved> SxPlacementTool::rememberPlaces()
{
    std::vector<Moved> places;

    for (auto* item : selectedMovableItems())
    {
        item->updateCorners();
        places.push_back ({ item, *item });
    }

    return places;
}

SxRect SxPlacementTool::changedArea (const SxRect& before, const SxPlacement& item) const
{
    SxRect area = before;
    expandBounds (area, item.getPixelBounds());
    return grownBounds (area, PlacementHandles::margin / documentView->getZoom());
}

void SxPlacementTool::reportChange (SxPlacement* item, const SxPlacement& start, const SxRect& area, bool final)
{
    if (itemSource != nullptr)
        itemSource->itemTransformed (this, item, start, final);

    auto* host = AppHost::getInstance();

    if (host != nullptr && (itemSource == nullptr || itemSource->shouldRenderChange (this)))
    {
        host->renderArea (area, ! final);
        return;
    }

    repaintArea (area);
}

void SxPlacementTool::repaintArea (const SxRect& area)
{
    const SxRect shown = documentView->imageRectToView (area);
    documentView->getViewComponent().repaint (
        Rectangle<float>::leftTopRightBottom (shown.left, shown.top, shown.right, shown.bottom)
            .getSmallestIntegerContainer());
}

/** Also for items that are back at their start: their owners wait for the last report. */
void SxPlacementTool::reportFinal (std::vector<Moved>& series)
{
    bool somethingMoved = false;

    for (auto& [item, start] : std::exchange (series, {}))
    {
        if (stillExists (item))
        {
            somethingMoved = somethingMoved || ! isAtPlace (*item, start);
            reportChange (item, start, changedArea (start.getPixelBounds(), *item), true);
        }
    }

    gestureEnded (somethingMoved);
}

void SxPlacementTool::endDrag()
{
    pressMode = noPress;

    if (std::exchange (dragging, false) && documentView != nullptr)
        reportFinal (moved);

    moved.clear();
}

void SxPlacementTool::endNudging()
{
    stopTimer (nudgeTimer);
    nudgeCount = 0;

    if (! nudged.empty() && documentView != nullptr)
        reportFinal (nudged);
}

void SxPlacementTool::setActive (bool on)
{
    if (! on)
    {
        endDrag();
        endNudging();
    }

    SxTool::setActive (on);

    if (on)
        for (auto* item : items())
            item->updateCorners();
}

void SxPlacementTool::canvasMouseMove (const MouseEvent& event)
{
    pointerPosition = { event.position.x, event.position.y };
}

void SxPlacementTool::canvasMouseDown (const MouseEvent& event)
{
    if (documentView == nullptr)
        return;

    endDrag();
    endNudging();

    if (documentView->getActiveMouseEvents().size() > 1)
    {
        SxTool::canvasMouseDown (event);
        return;
    }

    const SxPoint position (event.position.x, event.position.y);
    pressedOnFrame = false;
    handle = PlacementHandles::noHandle;

    if (findFrame (startTransform))
    {
        handle = PlacementHandles::findHandle (*documentView, startTransform, position);
        pressedOnFrame =
            handle == PlacementHandles::noHandle && startTransform.contains (documentView->viewToImage (position));
    }

    if (handle != PlacementHandles::noHandle)
    {
        pressMode = transformPress;
    }
    else if (pressedOnFrame)
    {
        pressMode = movePress;
    }
    else
    {
        selectAt (position, event.mods.isShiftDown());
        auto* item = findItemAt (position);
        pressMode = item != nullptr && isMovable (item) && findFrame (startTransform) ? movePress : noPress;
    }

    pressPosition = pointerPosition = position;
    pressedPlace = documentView->viewToImage (position);
    moved = rememberPlaces();
}

void SxPlacementTool::canvasMouseDrag (const MouseEvent& event)
{
    if (documentView == nullptr)
        return;

    if (documentView->getActiveMouseEvents().size() > 1)
    {
        SxTool::canvasMouseDrag (event);
        return;
    }

    pointerPosition = { event.position.x, event.position.y };
    dragging =
        dragging
        || (pressMode != noPress && pointDistance (pointerPosition, pressPosition) > PlacementHandles::dragThreshold);

    if (! dragging)
        return;

    const SxPoint pointer = documentView->viewToImage (pointerPosition);
    SxPlacement frame = startTransform;

    if (pressMode == movePress)
        frame.center = { frame.center.x + pointer.x - pressedPlace.x, frame.center.y + pointer.y - pressedPlace.y };
    else if (handle == PlacementHandles::knob)
        frame.orientation += PlacementHandles::angleTowards (frame.center, pointer)
                             - PlacementHandles::angleTowards (frame.center, pressedPlace);
    else
        frame.moveHandle (handle, pointer, ! event.mods.isShiftDown(), false,
                          { PlacementHandles::minimumSize, PlacementHandles::minimumSize });

    frame.updateCorners();
    SxPlacement shownFrame;
    findFrame (shownFrame);
    const SxRect shownBefore = shownFrame.getPixelBounds();

    for (auto& [item, start] : moved)
    {
        if (stillExists (item))
        {
            const SxRect before = item->getPixelBounds();
            takePlaceOf (*item, start);
            item->remap (frame, startTransform);
            reportChange (item, start, changedArea (before, *item), false);
        }
    }

    if (findFrame (shownFrame))
        repaintArea (changedArea (shownBefore, shownFrame));
    else
        repaintCanvas();
}

void SxPlacementTool::canvasMouseUp (const MouseEvent& event)
{
    SxTool::canvasMouseUp (event);

    // A click inside the frame means the item under the pointer, which may lie over a selected one.
    if (documentView != nullptr && pressMode == movePress && pressedOnFrame && ! dragging)
        selectAt (pressPosition, event.mods.isShiftDown());

    endDrag();
    repaintCanvas();
}

// Keys

static SxPoint arrowDirection (const KeyPress& key)
{
    const int code = key.getKeyCode();

    if (key.getModifiers().isCtrlDown() || key.getModifiers().isCommandDown() || key.getModifiers().isAltDown())
        return {};

    return { code == KeyPress::leftKey    ? -1.0f
             : code == KeyPress::rightKey ? 1.0f
                                          : 0.0f,
             code == KeyPress::upKey     ? -1.0f
             : code == KeyPress::downKey ? 1.0f
                                         : 0.0f };
}

bool SxPlacementTool::canvasKeyPressed (const KeyPress& key)
{
    if (documentView == nullptr)
        return false;

    const SxPoint direction = arrowDirection (key);

    if (isZeroPoint (direction))
    {
        endNudging(); // the key may save or undo

        if (itemSource != nullptr && (key.isKeyCode (KeyPress::deleteKey) || key.isKeyCode (KeyPress::backspaceKey)))
            itemSource->deleteRequested (this);

        return false;
    }

    if (selectedMovableItems().empty())
        return false;

    stopTimer (nudgeTimer);
    const float step = ++nudgeCount > 20 ? 5.0f : 1.0f;
    nudgeBy ({ direction.x * step, direction.y * step });
    repaintCanvas();
    return true;
}

void SxPlacementTool::nudgeBy (const SxPoint& movement)
{
    const auto movable = selectedMovableItems();
    const bool sameItems = std::equal (nudged.begin(), nudged.end(), movable.begin(), movable.end(),
                                       [] (const Moved& entry, SxPlacement* item) { return entry.item == item; });

    if (! sameItems)
    {
        reportFinal (nudged);
        nudged = rememberPlaces();
    }

    for (auto& [item, start] : std::vector<Moved> (nudged))
    {
        if (! stillExists (item))
            continue;

        const SxRect before = item->getPixelBounds();
        item->center.x += movement.x;
        item->center.y += movement.y;
        item->updateCorners();
        reportChange (item, start, changedArea (before, *item), false);
    }
}

bool SxPlacementTool::canvasKeyStateChanged (bool isKeyDown)
{
    if (! isKeyDown && std::exchange (nudgeCount, 0) > 0)
        startTimer (nudgeTimer, 1000);

    return false;
}

void SxPlacementTool::timerCallback (int timer)
{
    if (timer == nudgeTimer)
        endNudging();
}

// Painting

void SxPlacementTool::paintItemOutline (Graphics& g, SxPlacement& item)
{
    g.setColour (PlacementHandles::colourOf (item));
    PlacementHandles::drawOutline (g, *documentView, item);
}

void SxPlacementTool::paintRotationHandle (Graphics& g, SxPlacement& frame)
{
    PlacementHandles::drawKnob (g, *documentView, frame, PlacementHandles::normalColour);
}

void SxPlacementTool::paintOverlay (Graphics& g, const SxRect&)
{
    if (documentView == nullptr)
        return;

    for (auto* placement : items())
    {
        auto* item = dynamic_cast<SxFunItem*> (placement);

        if (auto* picture = item != nullptr ? item->getDisplayImage() : nullptr)
        {
            Image image;
            picture->toJuceImage (image);
            const SxPoint size ((float) picture->width, (float) picture->height);
            g.drawImageTransformed (image, documentView->placementToViewTransform (*item, size));
        }
    }

    for (auto* item : getSelectedItems())
        paintItemOutline (g, *item);

    if (SxPlacement frame; findFrame (frame))
    {
        paintRotationHandle (g, frame);
        PlacementHandles::drawCorners (g, *documentView, frame, PlacementHandles::normalColour);
    }
}
