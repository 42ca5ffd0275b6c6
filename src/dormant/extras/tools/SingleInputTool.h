#pragma once

#include "framework/tools/SxTool.h"

/** A tool that works with the mouse or one finger. A second finger makes the gesture a pinch, which zooms and moves
    the picture and lasts until every finger is lifted. The input operations are called only with a document view. */
class SingleInputTool : public SxTool
{
public:
    using SxTool::SxTool;

    void setActive (bool on) override;
    void canvasMouseDown (const MouseEvent&) override;
    void canvasMouseDrag (const MouseEvent&) override;
    void canvasMouseUp (const MouseEvent&) override;

    bool pinchActive = false;
    bool pressActive = false;

protected:
    virtual void inputPressed (const MouseEvent&) = 0;
    virtual void inputDragged (const MouseEvent&) = 0;
    virtual void inputReleased (const MouseEvent&) = 0;

    /** Comes in place of the release, when a pinch begins or the tool is switched off. */
    virtual void inputInterrupted() {}

    SxPoint imagePointOf (const MouseEvent&) const;

private:
    size_t countInputs() const;
    void interrupt();
};
