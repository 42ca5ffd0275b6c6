#pragma once

#include "framework/tools/SxTool.h"

/** Moves the picture within its view. */
class SxPanTool : public SxTool
{
public:
    using SxTool::SxTool;

    void setActive (bool on) override;
    void canvasMouseDown (const MouseEvent&) override;
    void canvasMouseDrag (const MouseEvent&) override;

private:
    Point<float> lastPosition;
};
