#pragma once

#include "framework/tools/SxFunItem.h"
#include "studio/editor/canvas/Canvas.h"
#include "studio/sheets/KelvaneSheetPlacementTool.h"
#include "studio/sheets/KelvaneSheetPlacementToolCallback.h"

/** Moves, resizes and turns the selected items of the design. The tool it derives from works on one placed item only:
    here that item stands for the selected one, or for the box around several, and what happens to it is carried over.
 */
class KelvaneDesignEditor::ItemPlacementTool : public KelvaneSheetPlacementTool,
                                               private KelvaneSheetPlacementToolCallback
{
public:
    explicit ItemPlacementTool (Canvas&);

    /** Takes what is selected now; not during a gesture of the tool. */
    void refreshFromSelection();

    /** True when the press took hold of the item or one of its handles. */
    bool pressFromCanvas (const MouseEvent&);

    /** Begins to move what is selected, whatever handle lies there: the user has not seen it yet. */
    void pressToMove (const MouseEvent&);

    /** Gives up a press that was taken. */
    void cancelPress();

    bool isMoving() const;
    bool isMovingOrResizing() const;
    bool isGroup() const { return entries.size() > 1; }
    Point<int> getLastDragPoint() const { return lastDragPoint; }

    void canvasMouseDrag (const MouseEvent&) override;
    void itemsChanged (const SxRect&, bool interactive) override;

private:
    /** A selected item with its place when it was taken. */
    struct Entry
    {
        int index;
        String id;
        SxPlacement placement;
    };

    void itemTransformed (KelvaneSheetPlacementTool*, SxFunItem*, SxPlacement previous, const SxRect&,
                          bool final) override;
    std::vector<SxFunItem*>& getItems (KelvaneSheetPlacementTool*) override { return itemList; }
    void deleteItem (SxFunItem*) override;
    bool rendersWhileDragging() override { return false; }
    void applyWorkingPlacement (bool recordHistory);
    void placeEntry (const Entry&, SxPlacement& target) const;

    Canvas& canvas;
    KelvaneDesignEditor& editor;

    // In pixels of the canvas's document picture
    SxFunItem workingItem;
    SxPlacement startPlacement;   // as the selection was taken
    SxPlacement appliedPlacement; // as last carried over

    std::vector<Entry> entries;
    std::vector<SxFunItem*> itemList; // the working item, or nothing
    Point<int> lastDragPoint;         // in the view
};
