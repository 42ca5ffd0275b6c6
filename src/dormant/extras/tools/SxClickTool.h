#pragma once

#include "framework/tools/SxTool.h"

class SxClickTool;

/** The owner of a click tool. */
class SxClickToolCallback
{
public:
    virtual ~SxClickToolCallback() = default;
    virtual void clicked (SxClickTool*, const SxPoint& imagePoint, bool shiftDown) = 0;
};

/** Tells its owner where the canvas was clicked. Two fingers zoom and move the picture. */
class SxClickTool : public SxTool
{
public:
    SxClickTool (const String& name, const Image& normal, const Image& over, const Image& down, SxClickToolCallback*);

    void canvasMouseUp (const MouseEvent&) override;
    void canvasMouseDown (const MouseEvent&) override;

    SxClickToolCallback* clickCallback;

    /** A pinch has ended, and its last finger is no click. */
    bool gestureEnded = false;
};
