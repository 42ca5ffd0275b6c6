#pragma once

#include "framework/core/SxRgbaPixel.h"
#include "framework/tools/SxTool.h"

class SxEyeDropperTool;

/** The owner of an eye-dropper. */
class SxEyeDropperToolCallback
{
public:
    virtual ~SxEyeDropperToolCallback() = default;

    /** The point may lie outside the picture. */
    virtual void colourPicked (SxEyeDropperTool*, const SxPoint& imagePoint, bool shiftDown) = 0;

    virtual void paintOverCanvas (SxEyeDropperTool*, Graphics&, DocumentHost*, const SxRect& visibleArea) {}

    /** For the swatch; by default from the document's working image. */
    virtual SxRgbaPixel getColourAt (SxEyeDropperTool*, const SxPoint& imagePoint);
};

/** Shows the colour under the pointer in a swatch beside it, and tells its owner where the mouse is released. */
class SxEyeDropperTool : public SxTool
{
public:
    SxEyeDropperTool (const String& name, const Image& normal, const Image& over, const Image& down,
                      SxEyeDropperToolCallback*);

    void setActive (bool on) override;
    void paintOverlay (Graphics&, const SxRect& visibleArea) override;
    void canvasMouseUp (const MouseEvent&) override;
    void canvasMouseMove (const MouseEvent&) override;
    void canvasMouseDown (const MouseEvent&) override {}
    void canvasMouseDrag (const MouseEvent&) override {}

    SxEyeDropperToolCallback* dropperCallback;
    Point<int> lastMousePosition; // in the view
};
