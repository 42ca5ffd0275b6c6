#include "studio/editor/canvas/ItemPlacementTool.h"

namespace
{
constexpr int eachAxisByItself = 1; // how placements are rescaled

AffineTransform fromUnitSquare (const SxPlacement& place)
{
    const auto corner = [&] (int i) { return Point<float> (place.corners[i].x, place.corners[i].y); };
    return AffineTransform::fromTargetPoints (Point<float> (0, 0), corner (0), Point<float> (1, 0), corner (2),
                                              Point<float> (0, 1), corner (1));
}
} // namespace

KelvaneDesignEditor::ItemPlacementTool::ItemPlacementTool (Canvas& owner)
    : KelvaneSheetPlacementTool ("designItemPlacementTool", {}, {}, {})
    , canvas (owner)
    , editor (owner.getEditor())
{
    bringToFrontOnSelect = false;
    outlineAllItems = false; // the canvas does that
    showHoverOutline = false;
    simpleCorners = false;
    aspectByDefault = true;
    showSideHandles = true;
    keepCentreInside = false;
    callback = this;
    documentView = &canvas;
}

void KelvaneDesignEditor::ItemPlacementTool::refreshFromSelection()
{
    canvas.syncDocumentMapping();
    entries.clear();
    itemList.clear();

    const auto& design = editor.design;
    Rectangle<float> box; // around all, in sheet millimetres

    for (size_t i = 0; i < design.items.size(); ++i)
    {
        auto& item = design.items[i];

        if (! item.hasOutline() || ! editor.isItemSelected ((int) i))
            continue;

        const auto bounds = item.getEffectiveOutline().getBoundsTransformed (
            item.getTransformToSheet (design.widthMM, design.heightMM));
        box = box.isEmpty() ? bounds : box.getUnion (bounds);
        entries.push_back ({ (int) i, item.id, item.placement });
    }

    alwaysKeepAspect = isGroup();
    currentItem = nullptr;

    if (entries.empty())
        return;

    SxPlacement place = entries.front().placement;

    if (isGroup())
    {
        constexpr float smallest = 0.001f;
        const auto width = (float) design.widthMM, height = (float) design.heightMM;
        place = SxPlacement ({ box.getCentreX() / width, box.getCentreY() / height },
                             { jmax (box.getWidth(), smallest) / width, jmax (box.getHeight(), smallest) / height });
    }

    place.isSelected = true;
    place.rescale (canvas.getImageSize(), { 1, 1 }, eachAxisByItself);
    place.updateCorners();
    static_cast<SxPlacement&> (workingItem) = place;
    startPlacement = appliedPlacement = place;
    itemList = { &workingItem };
    currentItem = &workingItem;
}

bool KelvaneDesignEditor::ItemPlacementTool::pressFromCanvas (const MouseEvent& event)
{
    refreshFromSelection();

    if (entries.empty())
        return false;

    canvas.pressedEvents.clear();
    canvas.pressedEvents.push_back (event);
    lastDragPoint = event.getPosition();
    canvasMouseDown (event);

    if (pressMode == noPress)
        canvas.pressedEvents.clear();
    else if (isMoving())
        canvas.collectSnapTargets();

    return pressMode != noPress;
}

void KelvaneDesignEditor::ItemPlacementTool::pressToMove (const MouseEvent& event)
{
    refreshFromSelection();
    canvas.pressedEvents.clear();
    canvas.pressedEvents.push_back (event);
    lastDragPoint = event.getPosition();

    const auto place = canvas.viewToImage ({ event.position.x, event.position.y });
    pressPoint = { place.x - workingItem.center.x, place.y - workingItem.center.y };
    startTransform = workingItem;
    pressMode = movePress;
    canvas.collectSnapTargets();
}

void KelvaneDesignEditor::ItemPlacementTool::cancelPress()
{
    pressMode = noPress;
    canvas.pressedEvents.clear();
}

bool KelvaneDesignEditor::ItemPlacementTool::isMoving() const { return pressMode == movePress; }

bool KelvaneDesignEditor::ItemPlacementTool::isMovingOrResizing() const
{
    return pressMode == movePress || pressMode == transformPress;
}

void KelvaneDesignEditor::ItemPlacementTool::canvasMouseDrag (const MouseEvent& event)
{
    lastDragPoint = event.getPosition();
    KelvaneSheetPlacementTool::canvasMouseDrag (event);
}

void KelvaneDesignEditor::ItemPlacementTool::itemsChanged (const SxRect&, bool)
{
    applyWorkingPlacement (false);
    canvas.repaint();
}

void KelvaneDesignEditor::ItemPlacementTool::itemTransformed (KelvaneSheetPlacementTool*, SxFunItem*, SxPlacement,
                                                              const SxRect&, bool final)
{
    applyWorkingPlacement (final);
}

void KelvaneDesignEditor::ItemPlacementTool::deleteItem (SxFunItem*)
{
    editor.deleteSelection();
    entries.clear();
    itemList.clear();
    currentItem = nullptr;
}

void KelvaneDesignEditor::ItemPlacementTool::applyWorkingPlacement (bool recordHistory)
{
    if (entries.empty())
        return;

    if (! isAtPlace (workingItem, appliedPlacement))
    {
        workingItem.updateCorners();
        appliedPlacement = workingItem;
        auto& items = editor.design.items;

        for (auto& entry : entries)
            if (isPositiveAndBelow (entry.index, items.size()) && items[(size_t) entry.index].id == entry.id)
                placeEntry (entry, items[(size_t) entry.index].placement);

        editor.scheduleBuild (false, AutomaticBridges::pause);
    }

    if (recordHistory)
        editor.pushHistory();
}

void KelvaneDesignEditor::ItemPlacementTool::placeEntry (const Entry& entry, SxPlacement& target) const
{
    const SxPoint size = canvas.getImageSize(), unit (1, 1);
    SxPlacement place = isGroup() ? entry.placement : appliedPlacement;

    if (isGroup())
    {
        const auto map = fromUnitSquare (startPlacement).inverted().followedBy (fromUnitSquare (appliedPlacement));
        const float factor = appliedPlacement.scale.x / startPlacement.scale.x;
        place.center.scaleForFit (size, unit, eachAxisByItself);
        map.transformPoint (place.center.x, place.center.y);
        place.center.scaleForFit (unit, size, eachAxisByItself);
        place.scale.x *= factor;
        place.scale.y *= factor;
        place.orientation += appliedPlacement.orientation - startPlacement.orientation;
    }
    else
    {
        place.rescale (unit, size, eachAxisByItself);
    }

    place.isSelected = target.isSelected;
    place.updateCorners();
    target = place;
}
