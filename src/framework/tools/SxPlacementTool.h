#pragma once

#include "framework/core/SxPlacement.h"
#include "framework/tools/SxTool.h"

class SxPlacementToolCallback;

/** Selects, moves, scales and turns the placed items that its source hands out. One or several selected items share a
    frame with four corner handles and a knob to turn it by. The tool owns no item. */
class SxPlacementTool : public SxTool
{
public:
    using SxTool::SxTool;
    ~SxPlacementTool() override;

    void setActive (bool on) override;
    void paintOverlay (Graphics&, const SxRect& pictureRect) override;
    bool canvasKeyPressed (const KeyPress&) override;
    bool canvasKeyStateChanged (bool isKeyDown) override;
    void canvasMouseUp (const MouseEvent&) override;
    void canvasMouseMove (const MouseEvent&) override;
    void canvasMouseDown (const MouseEvent&) override;
    void canvasMouseDrag (const MouseEvent&) override;
    void timerCallback (int) override;

    virtual void paintItemOutline (Graphics&, SxPlacement&);
    virtual void paintRotationHandle (Graphics&, SxPlacement&);

    /** Null clears the selection. */
    void selectItem (SxPlacement*, bool extend);

    virtual std::vector<SxPlacement*> getSelectedItems();

    SxPlacementToolCallback* itemSource = nullptr;
    SxPoint pointerPosition;
    int selectedIndex = -1;

    /** What a press holds; other tools add more. */
    enum PressMode
    {
        noPress,
        movePress,
        transformPress
    };

    int pressMode = noPress;

    SxPoint pressPosition;

    /** The item, or the box around several, at the press. */
    SxPlacement startTransform;

    bool allowsMultipleSelection = false;
    bool clearsSelectionOnEmptyClick = true;

protected:
    /** Bottom first. */
    virtual std::vector<SxPlacement*> items();

    /** Whether the item has not been deleted meanwhile; it may be hidden or no longer offered. */
    virtual bool stillExists (SxPlacement*);
    static bool isAtPlace (const SxPlacement& item, const SxPlacement& place);

    virtual bool isMovable (SxPlacement*) { return true; }
    virtual void applySelection (SxPlacement*, bool extend);

    /** The item has left its place at the start of the gesture; area has to be drawn again. */
    virtual void reportChange (SxPlacement*, const SxPlacement& start, const SxRect& area, bool final);

    /** After the final reports of a gesture or of a series of arrow keys. */
    virtual void gestureEnded (bool somethingMoved) {}

    /** Paints that area of the document again without rendering it. */
    void repaintArea (const SxRect&);

    /** An arrow key moves the selected items; the series ends some time after its last key. */
    virtual void nudgeBy (const SxPoint& movement);

    /** Reports a series that still waits. */
    virtual void endNudging();

    /** The topmost item there, or null. */
    SxPlacement* findItemAt (const SxPoint& viewPosition);

private:
    /** An item with its place when the gesture began. It may vanish between events. */
    struct Moved
    {
        SxPlacement* item;
        SxPlacement start;
    };

    std::vector<SxPlacement*> selectedMovableItems();
    bool findFrame (SxPlacement& frame);
    std::vector<Moved> rememberPlaces();
    SxRect changedArea (const SxRect& before, const SxPlacement& item) const;
    void selectAt (const SxPoint& viewPosition, bool extend);
    void reportFinal (std::vector<Moved>&);
    void endDrag();

    std::vector<Moved> moved;
    SxPoint pressedPlace; // in the picture, which may move or be zoomed during the drag
    int handle = -1;
    bool pressedOnFrame = false;
    bool dragging = false;

    std::vector<Moved> nudged;
    int nudgeCount = 0;
};
