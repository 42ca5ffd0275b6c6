#pragma once

#include "framework/core/SxRect.h"
#include "framework/core/toolkit.h"

class DocumentHost;
class SxBrush;
class SxBrushLineTool;
class SxBrushTool;
class SxImageAlphaByte;
class SxImageRgbaBytes;

/** The owner of a brush tool. Points and widths are in pixels of the picture. */
class SxBrushToolCallback
{
public:
    virtual ~SxBrushToolCallback() = default;

    /** The mask to paint into, or null. */
    virtual SxImageAlphaByte* getPaintMask() { return nullptr; }

    virtual SxPoint adjustPoint (const SxPoint& point) { return point; }
    virtual float dabSpacing (float dabWidth) { return dabWidth * 0.125f; }
    virtual void brushStrokeEnded (SxBrushTool*) {}
};

/** The owner of a colour brush. */
class SxColorBrushToolCallback : public SxBrushToolCallback
{
public:
    /** The picture to paint into, or null. */
    virtual SxImageRgbaBytes* getColourImage() = 0;
};

/** The owner of a brush that records lines, and who draws them. */
class SxBrushLineToolCallback : public SxBrushToolCallback
{
public:
    float dabSpacing (float dabWidth) override { return dabWidth / 5; }

    /** Both points are the same for a single dab. */
    virtual void drawLineSegment (SxBrushLineTool*, const SxPoint& to, const SxPoint& from, SxBrush*, bool erases) {}

    virtual void lineChanged (SxBrushLineTool*) {}
    virtual void paintLine (SxBrushLineTool*, Graphics&, DocumentHost*, const SxRect& visibleArea) {}
    virtual void lineFinished (SxBrushLineTool*, const std::vector<SxPoint>& points) {}

    /** Whether the tool has each step's area rendered. */
    virtual bool shouldRenderArea() { return true; }

    /** False refuses the rest of the gesture. */
    virtual bool canDrawLine (SxBrushLineTool*) { return true; }
};
