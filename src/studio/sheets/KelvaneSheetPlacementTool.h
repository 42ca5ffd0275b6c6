#pragma once

#include "framework/tools/SxPlacementTool.h"

class KelvaneSheetPlacementToolCallback;
class SxFunItem;

/** Selects, moves, scales and turns the items of one sheet. Small icons beside the selected item delete, copy, lock or
    edit it. The items belong to the callback and may vanish in any call of it. */
class KelvaneSheetPlacementTool : public SxPlacementTool
{
public:
    using SxPlacementTool::SxPlacementTool;

    void setActive (bool on) override;
    void paintOverlay (Graphics&, const SxRect& pictureRect) override;
    void canvasMouseUp (const MouseEvent&) override;
    void canvasMouseMove (const MouseEvent&) override;
    void canvasMouseDown (const MouseEvent&) override;
    void canvasMouseDrag (const MouseEvent&) override;

    // Drawing order of the selected item
    virtual void bringSelectedToFront();
    virtual void sendSelectedToBack();

    /** Null clears the selection. */
    virtual void selectItem (SxFunItem*);

    /** Has that area of the document rendered; interactive while the user drags. */
    virtual void itemsChanged (const SxRect& bounds, bool interactive);

    /** The first selected item becomes the current one. */
    void findSelectedItem();

    /** What a press holds, beside the modes of the base class. */
    enum IconPress
    {
        editPress = 10,
        duplicatePress = 11,
        actionPress = 12,
        lockPress = 20,
        deletePress = 666
    };

    enum class Icon
    {
        remove,
        editOrLock, // they share a place
        duplicate,
        action
    };

    // In the view. Sides are 0 top, 1 bottom, 2 left, 3 right.
    bool isSideHandleShown (const SxFunItem&, int side) const;
    SxPoint getActionHandlePosition (const SxFunItem&, Icon) const;
    bool isWideEnoughForActions (const SxFunItem&) const;
    SxPoint getRotationHandlePosition (const SxFunItem&) const;

    KelvaneSheetPlacementToolCallback* callback = nullptr;

    // What the last press and the pointer are on; look at them only while the callback still lists them.
    SxFunItem* currentItem = nullptr;
    SxFunItem* hoverItem = nullptr;

    bool bringToFrontOnSelect = false;
    bool showHoverOutline = true;
    bool outlineAllItems = true; // also those that are not selected
    bool paintDuringFullRender = true;
    bool simpleCorners = true;    // corners scale and turn about the centre; no knob, no side handles
    bool aspectByDefault = false; // Shift frees the proportions instead of keeping them
    bool alwaysKeepAspect = false;
    bool showSideHandles = false;
    bool keepCentreInside = true; // in the document

    int handle = 0; // 0 to 3 corners, 4 the knob, 5 to 8 the sides
    bool twoTouchGesture = false;
    SxPoint pressPoint;      // in the document; while moving from the item's centre to the pointer
    float pressDistance = 0; // at which the item has its present size
    double pressRotation = 0, pressAngle = 0;

protected:
    std::vector<SxPlacement*> items() override;
    bool isMovable (SxPlacement*) override;
    void reportChange (SxPlacement*, const SxPlacement& start, const SxRect& area, bool final) override;

private:
    struct Distances;

    std::vector<SxFunItem*> listedItems();
    SxFunItem* findItemUnder (const SxPoint& place);
    SxRect getDocumentBounds() const;
    SxPoint getSideHandlePosition (const SxFunItem&, int side) const;
    SxPoint getPlaceClearOfHandles (const SxFunItem&) const;

    int findPressMode (SxFunItem&, const SxPoint& place);
    bool takeHandle (SxFunItem&, const Distances&, const SxPoint& place);
    int findIcon (const SxFunItem&, const Distances&) const;

    void moveItem (const SxPoint& place);
    void scaleAndTurn (const SxPoint& place, bool scaleOnly);
    void dragHandle (const SxPoint& place, bool shift);

    void finishGesture (const MouseEvent&);
    void duplicateItem();

    void paintSelectedItem (Graphics&, const SxFunItem&);
    void paintIcons (Graphics&, const SxFunItem&);
};
