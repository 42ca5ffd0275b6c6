#include "studio/sheets/KelvaneSheetPlacementTool.h"

#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/core/Resources.h"
#include "framework/core/ExpandBounds.h"
#include "framework/tools/PlacementHandles.h"
#include "framework/tools/SxFunItem.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/looks/Palette.h"
#include "studio/sheets/KelvaneSheetPlacementToolCallback.h"

namespace
{
using PlacementHandles::colourOf, PlacementHandles::discSize, PlacementHandles::minimumSize;

constexpr int knobHandle = PlacementHandles::knob, firstSideHandle = 5;

// View pixels
constexpr float outOfReach = 5000.0f;
constexpr float smallestSideWithHandle = 40.0f;
constexpr float smallestWidthWithIcons = 110.0f;
constexpr float iconSize = 23.0f;
constexpr float smallestSideWhenScaling = 45.0f;

// Document pixels
constexpr float clickRadius = 10.0f;
constexpr float copyOffset = 30.0f;

bool isReached (float distance) { return distance < PlacementHandles::hitRadius; }

SxPoint operator+ (const SxPoint& a, const SxPoint& b) { return { a.x + b.x, a.y + b.y }; }
SxPoint operator- (const SxPoint& a, const SxPoint& b) { return { a.x - b.x, a.y - b.y }; }
SxPoint operator* (const SxPoint& a, float factor) { return { a.x * factor, a.y * factor }; }

SxPoint unitVector (const SxPoint& from, const SxPoint& to)
{
    const float length = pointDistance (from, to);
    return length > 0 ? (to - from) * (1 / length) : SxPoint();
}
}

/** From the pointer to everything of an item that can be pressed. */
struct KelvaneSheetPlacementTool::Distances
{
    float to (Icon icon) const { return icons[(size_t) icon]; }

    std::array<float, 4> corners, icons;
    float centre, knob;
    int side = 0; // the nearest one shown
    float toSide = outOfReach;
    float nearest = 0;
};

// Items

std::vector<SxFunItem*> KelvaneSheetPlacementTool::listedItems()
{
    return callback != nullptr ? callback->getItems (this) : std::vector<SxFunItem*>();
}

std::vector<SxPlacement*> KelvaneSheetPlacementTool::items()
{
    const auto list = listedItems();
    return { list.begin(), list.end() };
}

bool KelvaneSheetPlacementTool::isMovable (SxPlacement* item) { return ! PlacementHandles::isLocked (*item); }

void KelvaneSheetPlacementTool::reportChange (SxPlacement* item, const SxPlacement& start, const SxRect& area,
                                              bool final)
{
    if (callback != nullptr)
        callback->itemTransformed (this, static_cast<SxFunItem*> (item), start, area, final);

    if (final || callback == nullptr || callback->rendersWhileDragging())
        itemsChanged (area, ! final);
    else
        repaintArea (area);
}

/** Locked items are found only where there is no other. */
SxFunItem* KelvaneSheetPlacementTool::findItemUnder (const SxPoint& place)
{
    SxFunItem* found = nullptr;

    for (auto* item : listedItems())
    {
        item->updateCorners();

        if (item->contains (place) && (found == nullptr || found->locked || ! item->locked))
            found = item;
    }

    return found;
}

void KelvaneSheetPlacementTool::findSelectedItem()
{
    const auto selected = getSelectedItems();
    currentItem = selected.empty() ? nullptr : static_cast<SxFunItem*> (selected.front());
}

void KelvaneSheetPlacementTool::selectItem (SxFunItem* selected)
{
    const auto list = listedItems();
    selectedIndex = -1;

    for (size_t i = 0; i < list.size(); ++i)
    {
        list[i]->updateCorners();
        list[i]->isSelected = list[i] == selected;

        if (list[i] == selected)
            selectedIndex = (int) i;
    }

    if (bringToFrontOnSelect)
        bringSelectedToFront();

    if (callback != nullptr)
        callback->selectionChanged (this, selectedIndex < 0 ? nullptr : selected);
}

void KelvaneSheetPlacementTool::bringSelectedToFront()
{
    if (callback == nullptr)
        return;

    auto& list = callback->getItems (this);

    if (selectedIndex < 0 || selectedIndex >= (int) list.size())
        return;

    std::rotate (list.begin() + selectedIndex, list.begin() + selectedIndex + 1, list.end());
    selectedIndex = (int) list.size() - 1;
}

void KelvaneSheetPlacementTool::sendSelectedToBack()
{
    if (callback == nullptr)
        return;

    auto& list = callback->getItems (this);

    if (selectedIndex < 0 || selectedIndex >= (int) list.size())
        return;

    std::rotate (list.begin(), list.begin() + selectedIndex, list.begin() + selectedIndex + 1);
    selectedIndex = 0;
}

void KelvaneSheetPlacementTool::setActive (bool on)
{
    SxPlacementTool::setActive (on);
    const auto list = listedItems();

    if (! on || list.empty())
        return;

    if (const auto selected = getSelectedItems(); ! selected.empty())
        callback->selectionChanged (this, static_cast<SxFunItem*> (selected.front()));
    else
        selectItem (list.front());
}

SxRect KelvaneSheetPlacementTool::getDocumentBounds() const
{
    const SxPoint size = documentView->getImageSize();
    return { 0, 0, size.x - 1, size.y - 1 };
}

void KelvaneSheetPlacementTool::itemsChanged (const SxRect& bounds, bool interactive)
{
    if (auto* host = AppHost::getInstance())
        host->renderArea (bounds, interactive);
}

// Handles

bool KelvaneSheetPlacementTool::isSideHandleShown (const SxFunItem& item, int side) const
{
    if (! showSideHandles || simpleCorners || alwaysKeepAspect)
        return false;

    const SxPoint corner = PlacementHandles::getCorner (*documentView, item, 0);
    const SxPoint other = PlacementHandles::getCorner (*documentView, item, side < 2 ? 2 : 1);
    return pointDistance (corner, other) >= smallestSideWithHandle;
}

SxPoint KelvaneSheetPlacementTool::getSideHandlePosition (const SxFunItem& item, int side) const
{
    return documentView->imageToView (item.getHandlePosition (4 + side));
}

bool KelvaneSheetPlacementTool::isWideEnoughForActions (const SxFunItem& item) const
{
    return pointDistance (PlacementHandles::getCorner (*documentView, item, 0),
                          PlacementHandles::getCorner (*documentView, item, 2))
           >= smallestWidthWithIcons;
}

SxPoint KelvaneSheetPlacementTool::getRotationHandlePosition (const SxFunItem& item) const
{
    return PlacementHandles::getKnob (*documentView, item);
}

/** Below the handle of the upper side. On a low item, whose middle is for moving it, above that handle, or where the
    view ends there, beside the knob. */
SxPoint KelvaneSheetPlacementTool::getPlaceClearOfHandles (const SxFunItem& item) const
{
    constexpr float fromSide = 34.0f, lowestWithIconInside = 2 * (fromSide + 2 * PlacementHandles::hitRadius);
    const auto corner = [&] (int number) { return PlacementHandles::getCorner (*documentView, item, number); };
    const SxPoint top = pointMidpoint (corner (0), corner (2)), bottom = pointMidpoint (corner (1), corner (3));
    const SxPoint along = unitVector (corner (0), corner (2)) * fromSide,
                  down = unitVector (corner (0), corner (1)) * fromSide;

    if (pointDistance (top, bottom) >= lowestWithIconInside)
        return top + down;

    const SxPoint above = top - down;
    const auto view = documentView->getViewComponent().getLocalBounds().toFloat().reduced (iconSize / 2);
    return view.contains (above.x, above.y) ? above : bottom + down + along;
}

/** One icon stands in the middle of the upper edge, two or three side by side around it. */
SxPoint KelvaneSheetPlacementTool::getActionHandlePosition (const SxFunItem& item, Icon icon) const
{
    constexpr float step = 17.0f;
    const auto corner = [&] (int number) { return PlacementHandles::getCorner (*documentView, item, number); };

    if (icon == Icon::action)
        return pointMidpoint (corner (1), corner (3));

    const SxPoint along = unitVector (corner (0), corner (2));
    const SxPoint middle = showSideHandles ? getPlaceClearOfHandles (item) : pointMidpoint (corner (0), corner (2));
    const bool hasLeft = item.showsEditHandle || item.showsLockHandle;
    const bool hasRight = item.showsDuplicateHandle;

    switch (icon)
    {
        case Icon::editOrLock: return middle - along * (hasRight ? 2 * step : step);
        case Icon::duplicate: return middle + along * (hasLeft ? 2 * step : step);
        default: break;
    }

    if (hasLeft == hasRight || ! isWideEnoughForActions (item))
        return middle;

    return hasLeft ? middle + along * step : middle - along * step;
}

// Pressing

void KelvaneSheetPlacementTool::canvasMouseDown (const MouseEvent& event)
{
    if (documentView == nullptr)
        return;

    const auto pressed = documentView->getActiveMouseEvents().size();

    if (pressed == 2)
    {
        twoTouchGesture = true;
        SxTool::canvasMouseDown (event);
    }

    if (pressed != 1 || twoTouchGesture)
        return;

    endNudging();
    pressMode = noPress;
    const auto list = listedItems();

    if (list.empty())
        return;

    pointerPosition = { event.position.x, event.position.y };
    const SxPoint place = pressPoint = documentView->viewToImage (pointerPosition);

    for (auto* item : list)
    {
        if (! item->isSelected)
            continue;

        currentItem = item;
        item->updateCorners();
        startTransform = *item;
        pressMode = findPressMode (*item, place);

        if (pressMode != noPress)
            break;
    }

    if (pressMode == noPress)
    {
        // The first press only selects.
        currentItem = findItemUnder (place);
        selectItem (currentItem);
        repaintCanvas();
    }
    else if ((pressMode == movePress || pressMode == transformPress) && callback->rendersWhileDragging())
    {
        itemsChanged (getDocumentBounds(), true);
    }
}

int KelvaneSheetPlacementTool::findPressMode (SxFunItem& item, const SxPoint& place)
{
    const auto distanceTo = [this] (const SxPoint& viewPosition)
    { return pointDistance (pointerPosition, viewPosition); };
    Distances distances;

    for (int i = 0; i < 4; ++i)
    {
        distances.corners[(size_t) i] = distanceTo (PlacementHandles::getCorner (*documentView, item, i));
        distances.icons[(size_t) i] = distanceTo (getActionHandlePosition (item, (Icon) i));

        if (isSideHandleShown (item, i))
        {
            if (const float distance = distanceTo (getSideHandlePosition (item, i)); distance < distances.toSide)
            {
                distances.toSide = distance;
                distances.side = i;
            }
        }
    }

    const float toCentre = distanceTo (documentView->imageToView (item.center));
    distances.centre = PlacementHandles::isSmall (*documentView, item) ? toCentre : outOfReach;

    // The disc in the middle moves the item, whatever else reaches over it.
    if (! item.locked && toCentre <= discSize / 2)
    {
        pressPoint = place - item.center;
        return movePress;
    }

    distances.knob = simpleCorners ? outOfReach : distanceTo (getRotationHandlePosition (item));
    distances.nearest = std::min ({ distances.corners[0], distances.corners[1], distances.corners[2],
                                    distances.corners[3], distances.centre, distances.knob, distances.toSide,
                                    item.showsDeleteHandle ? distances.to (Icon::remove) : outOfReach });

    if (! item.locked && takeHandle (item, distances, place))
        return transformPress;

    if (const int icon = findIcon (item, distances); icon != noPress)
        return icon;

    if (item.locked || ! item.contains (place))
        return noPress;

    pressPoint = place - item.center;
    return movePress;
}

/** False when something else is nearer than every handle. */
bool KelvaneSheetPlacementTool::takeHandle (SxFunItem& item, const Distances& distances, const SxPoint& place)
{
    const float nearestCorner = *std::min_element (distances.corners.begin(), distances.corners.end());
    const float nearestHandle = jmin (nearestCorner, distances.toSide, distances.knob);

    if (! isReached (nearestHandle) || nearestHandle > distances.nearest)
        return false;

    handle = knobHandle;

    if (distances.toSide == nearestHandle)
    {
        handle = firstSideHandle + distances.side;
    }
    else if (isReached (nearestCorner))
    {
        for (const int corner : { 1, 3, 2, 0 }) // the last one wins
            if (isReached (distances.corners[(size_t) corner]))
                handle = corner;
    }

    pressAngle = PlacementHandles::angleTowards (item.center, place);
    pressDistance = pointDistance (item.center, place);
    pressRotation = item.orientation;
    return true;
}

int KelvaneSheetPlacementTool::findIcon (const SxFunItem& item, const Distances& distances) const
{
    const bool isWide = isWideEnoughForActions (item);
    const bool onEditOrLock = isWide && isReached (distances.to (Icon::editOrLock));

    if (const float toDelete = distances.to (Icon::remove);
        item.showsDeleteHandle && isReached (toDelete) && toDelete == distances.nearest)
        return deletePress;

    if (item.showsEditHandle && onEditOrLock)
        return editPress;

    if (item.showsDuplicateHandle && isWide && isReached (distances.to (Icon::duplicate)))
        return duplicatePress;

    if (item.showsLockHandle && onEditOrLock)
        return lockPress;

    if (item.showsActionHandle && ! item.locked && isReached (distances.to (Icon::action)))
        return actionPress;

    return noPress;
}

// Dragging

void KelvaneSheetPlacementTool::canvasMouseDrag (const MouseEvent& event)
{
    if (documentView == nullptr)
        return;

    const auto pressed = documentView->getActiveMouseEvents().size();

    if (pressed == 2)
        SxTool::canvasMouseDrag (event);

    if (pressed != 1 || twoTouchGesture || pressMode == noPress || ! stillExists (currentItem))
        return;

    auto& item = *currentItem;
    pointerPosition = { event.position.x, event.position.y };
    const SxPoint place = documentView->viewToImage (pointerPosition);
    SxRect area = item.getPixelBounds();

    if (pressMode == movePress)
        moveItem (place);
    else if (pressMode == transformPress && simpleCorners)
        scaleAndTurn (place, event.mods.isShiftDown());
    else if (pressMode == transformPress)
        dragHandle (place, event.mods.isShiftDown());
    else
        return;

    item.updateCorners();
    expandBounds (area, item.getPixelBounds());
    constexpr float marginWithoutKnob = 25.0f;
    const float margin = simpleCorners ? marginWithoutKnob : PlacementHandles::margin;
    reportChange (&item, startTransform, grownBounds (area, margin / documentView->getZoom()), false);
}

void KelvaneSheetPlacementTool::moveItem (const SxPoint& place)
{
    const SxPoint centre = place - pressPoint, size = documentView->getImageSize();
    const bool isInside = centre.x > 0 && centre.x <= size.x && centre.y > 0 && centre.y <= size.y;

    if (isInside || ! keepCentreInside)
        currentItem->center = centre;
}

void KelvaneSheetPlacementTool::scaleAndTurn (const SxPoint& place, bool scaleOnly)
{
    auto& item = *currentItem;
    const float distance = pointDistance (item.center, place);

    if (distance == 0)
        return;

    if (! scaleOnly)
        item.orientation = pressRotation + PlacementHandles::angleTowards (item.center, place) - pressAngle;

    if (pressDistance == 0)
        pressDistance = distance;

    // What the smallest size holds back is held back on the way out again.
    const float smallestSide = smallestSideWhenScaling / documentView->getZoom();
    const float smallestFactor = jmin (1.0f, smallestSide / jmax (item.scale.x, item.scale.y));
    const float factor = jmax (distance / pressDistance, smallestFactor);
    item.scale = item.scale * factor;
    pressDistance *= factor;
}

void KelvaneSheetPlacementTool::dragHandle (const SxPoint& place, bool shift)
{
    auto& item = *currentItem;

    if (handle == knobHandle)
    {
        item.orientation = pressRotation + PlacementHandles::angleTowards (item.center, place) - pressAngle;
        return;
    }

    // Always from the start, so that a way back ends where it began.
    auto dragged = startTransform;

    if (handle < knobHandle)
    {
        dragged.moveHandle (handle, place, alwaysKeepAspect || shift != aspectByDefault, false,
                            { minimumSize, minimumSize });
    }
    else
    {
        const bool isVertical = handle < firstSideHandle + 2;
        const SxPoint across { jmin (minimumSize, dragged.scale.x), jmin (minimumSize, dragged.scale.y) };
        dragged.moveHandle (handle - 1, place, false, false,
                            { isVertical ? across.x : minimumSize, isVertical ? minimumSize : across.y });
    }

    item.center = dragged.center;
    item.scale = dragged.scale;
}

// Releasing

void KelvaneSheetPlacementTool::canvasMouseUp (const MouseEvent& event)
{
    if (documentView == nullptr)
        return;

    const auto stillPressed = documentView->getActiveMouseEvents().size();

    if (stillPressed == 1)
        SxTool::canvasMouseUp (event);

    if (stillPressed > 0)
        return;

    const bool isIconPress = pressMode > transformPress;

    if (! twoTouchGesture && stillExists (currentItem))
        finishGesture (event);

    if (! isIconPress || twoTouchGesture)
        pressMode = noPress;

    twoTouchGesture = false;
}

void KelvaneSheetPlacementTool::finishGesture (const MouseEvent& event)
{
    auto& item = *currentItem;
    const bool isClick = event.mouseWasClicked();

    if (pressMode == movePress || pressMode == transformPress)
    {
        if (pressMode == movePress && isClick && pointDistance (item.center, startTransform.center) < clickRadius)
            item.clicked();
        else
            callback->itemTransformed (this, &item, startTransform, item.getPixelBounds(), true);

        itemsChanged (getDocumentBounds(), false);
        return;
    }

    if (! isClick)
        return;

    switch (pressMode)
    {
        case deletePress: callback->deleteItem (&item); break;
        case editPress: item.openEditMenu(); break;
        case actionPress: callback->itemAction (&item); break;
        case duplicatePress: duplicateItem(); break;

        case lockPress:
            item.toggleFlag();
            repaintCanvas();
            break;

        default: break;
    }
}

void KelvaneSheetPlacementTool::duplicateItem()
{
    currentItem->isSelected = false;
    auto* copy = currentItem->clone();
    copy->copyFrom (*currentItem);
    copy->isSelected = true;
    copy->center = copy->center + SxPoint (copyOffset, copyOffset);
    copy->updateCorners();

    const SxPlacement place = *copy;
    const SxRect bounds = copy->getPixelBounds();
    callback->getItems (this).push_back (copy);
    callback->selectionChanged (this, copy);

    if (stillExists (copy))
        callback->itemTransformed (this, copy, place, bounds, true);

    itemsChanged (bounds, false);
    auto* host = AppHost::getInstance();

    if (auto* layers = host != nullptr ? host->getLayerCallback() : nullptr)
        layers->pushUndoState();

    repaintCanvas();
}

void KelvaneSheetPlacementTool::canvasMouseMove (const MouseEvent& event)
{
    constexpr float outlineMargin = 5.0f;

    if (documentView == nullptr || listedItems().empty())
        return;

    pointerPosition = { event.position.x, event.position.y };
    pressPoint = documentView->viewToImage (pointerPosition);
    auto* left = std::exchange (hoverItem, findItemUnder (pressPoint));

    if (left == hoverItem)
        return;

    SxRect area = kUnsetRect;

    for (auto* item : { left, hoverItem })
        if (stillExists (item))
            expandBounds (area, item->getPixelBounds());

    if (! area.isUnset())
        repaintArea (grownBounds (area, outlineMargin / documentView->getZoom()));
}

// Painting

void KelvaneSheetPlacementTool::paintOverlay (Graphics& g, const SxRect&)
{
    const auto list = listedItems();

    if (documentView == nullptr || list.empty())
        return;

    auto* view = dynamic_cast<GenericAppDocument*> (documentView);

    if (! paintDuringFullRender && view != nullptr && view->fullResolutionRendering)
        return;

    constexpr uint8 hoverAlpha = 150;
    constexpr float hoverThickness = 1.1f;
    SxFunItem* selected = nullptr;
    selectedIndex = -1;

    for (size_t i = 0; i < list.size(); ++i)
    {
        auto* item = list[i];
        item->updateCorners();

        if (item->isSelected)
        {
            selected = item;
            selectedIndex = (int) i;
        }
        else if (outlineAllItems)
        {
            g.setColour (colourOf (*item));
            PlacementHandles::drawOutline (g, *documentView, *item);
        }
        else if (showHoverOutline && item == hoverItem)
        {
            g.setColour (colourOf (*item).withAlpha (hoverAlpha));
            PlacementHandles::drawOutline (g, *documentView, *item, hoverThickness);
        }
    }

    if (selected != nullptr)
        paintSelectedItem (g, *selected);

    callback->paintItemDecoration (this, g, *documentView);
}

void KelvaneSheetPlacementTool::paintSelectedItem (Graphics& g, const SxFunItem& item)
{
    const Colour colour = colourOf (item);
    g.setColour (colour);
    PlacementHandles::drawOutline (g, *documentView, item);

    if (! simpleCorners)
        PlacementHandles::drawKnob (g, *documentView, item, PlacementHandles::normalColour);

    paintIcons (g, item);
    PlacementHandles::drawCorners (g, *documentView, item, colour);

    for (int side = 0; side < 4; ++side)
        if (isSideHandleShown (item, side))
            PlacementHandles::drawDisc (g, getSideHandlePosition (item, side), discSize, colour);

    PlacementHandles::drawDisc (g, documentView->imageToView (item.center), discSize, colour);
}

void KelvaneSheetPlacementTool::paintIcons (Graphics& g, const SxFunItem& item)
{
    const auto paintIcon = [&] (Icon icon, const char* picture)
    {
        const SxPoint place = getActionHandlePosition (item, icon);
        const auto disc = Rectangle<float> (iconSize, iconSize).withCentre ({ place.x, place.y });
        g.setColour (Colour (Palette::ground).withAlpha (0.8f)); // the artwork may be as light as the signs
        g.fillEllipse (disc);
        g.setOpacity (1.0f);
        g.drawImage (getInterfaceImage (picture), disc.reduced (2.0f));
    };

    if (item.showsDeleteHandle)
        paintIcon (Icon::remove, "butn_close");

    if (isWideEnoughForActions (item))
    {
        if (item.showsDuplicateHandle)
            paintIcon (Icon::duplicate, "butn_clone");

        if (item.showsLockHandle)
            paintIcon (Icon::editOrLock, item.locked ? "butn_lock" : "butn_unlock");
        else if (item.showsEditHandle)
            paintIcon (Icon::editOrLock, "butn_edit");
    }

    if (item.showsActionHandle)
        paintIcon (Icon::action, "butn_reset");
}
