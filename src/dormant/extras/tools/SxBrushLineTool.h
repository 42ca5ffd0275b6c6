#pragma once

#include "dormant/extras/tools/SxBrushTool.h"

/** A brush that paints nothing itself: it records a drag as points one dab spacing apart, whose attributes are the
    pen's pressure, orientation and tilt, and lets its owner draw them. */
class SxBrushLineTool : public SxBrushTool
{
public:
    SxBrushLineTool (const String& name, const Image& normal, const Image& over, const Image& down, bool erases);

    void paintOverlay (Graphics&, const SxRect& visibleArea) override;

    // A gesture from code, at places of the view
    void pressAt (int x, int y) override;
    void dragTo (int x, int y) override;
    void releaseAt (int x, int y) override;

    /** Asks the owner, whose refusal holds until the next press. */
    bool isDrawingAllowed();

    SxBrushLineToolCallback* lineCallback = nullptr;

    /** In pixels of the picture; the finished line stays until the next press. */
    std::vector<SxPoint> linePoints;

    bool linePressed = false;
    bool lineDragged = false; // it has left its start point
    bool lineRefused = false;

private:
    SxBrushToolCallback* getCallback() const override { return lineCallback; }
    void inputPressed (const MouseEvent&) override;
    void inputDragged (const MouseEvent&) override;
    void inputReleased (const MouseEvent&) override;
    void inputInterrupted() override;

    bool beginLine (const SxPoint& start);
    void record (SxPoint);
    SxRect extendLine (const SxPoint& pointer);
    void reportChange (const SxRect& area);
    void finishLine();
};
