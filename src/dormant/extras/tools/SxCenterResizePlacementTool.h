#pragma once

#include "framework/tools/SxPlacementTool.h"

/** Places one item at a time: its inside moves it, a corner scales it about its centre and turns it, and the arrow
    keys nudge it. It draws no outline and no knob. Mouse gestures on several selected items are those of the base. */
class SxCenterResizePlacementTool : public SxPlacementTool
{
public:
    SxCenterResizePlacementTool (const String& name, const Image& normal, const Image& over, const Image& down);

    void setActive (bool on) override;
    bool canvasKeyPressed (const KeyPress&) override;
    bool canvasKeyStateChanged (bool isKeyDown) override;
    void canvasMouseUp (const MouseEvent&) override;
    void canvasMouseDown (const MouseEvent&) override;
    void canvasMouseDrag (const MouseEvent&) override;
    void paintItemOutline (Graphics&, SxPlacement&) override {}
    void paintRotationHandle (Graphics&, SxPlacement&) override {}

    /** Every step is reported, not only the last. */
    bool liveItemUpdates = false;

    bool keepCentreInImage = true;

    /** Not owned; it may vanish between events. */
    SxPlacement* currentItem = nullptr;

private:
    void endNudging() override;
    void endGesture();
    bool hasCurrentItem();
    bool takeSelectedItem();
    bool handlesSeveralItems();
    bool grab (SxPlacement&);
    void takeSnapshots();
    void moveItem (const SxPoint& pointer);
    void scaleAndTurnItem (const SxPoint& pointer, bool turns);
    void nudgeItem (const SxPoint& direction);
    SxRect getItemArea();
    void showStep (SxRect areaBefore);

    SxPlacement itemSnapshot; // at the last report
    bool nudging = false;     // a series of arrow keys waits for its last report
    int nudgeCount = 0;       // since a key was last released
    int dragMode = noPress;
    bool pinchActive = false;

    // In pixels of the picture. While the item is moved the point is counted from its centre.
    SxPoint grabPoint;
    float lastDistance = 1;
    float startOrientation = 0, startPointerAngle = 0;
};
