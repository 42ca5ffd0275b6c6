#pragma once

#include "dormant/extras/tools/SingleInputTool.h"

/** The owner of a freehand line tool. Points are in pixels of the picture. */
class SxPointListLineToolCallback
{
public:
    virtual ~SxPointListLineToolCallback() = default;

    virtual void pointClicked (const SxPoint&, uint8 lineTag) = 0;

    /** The points are at most 10 pixels apart. */
    virtual void lineFinished (std::vector<SxPoint> points, uint8 lineTag) = 0;
};

/** Records a freehand line, a point for each pixel of the picture, and hands it to its owner at the release. */
class SxPointListLineTool : public SingleInputTool
{
public:
    /** The tag only comes back with every result. */
    SxPointListLineTool (const String& name, const Image& normal, const Image& over, const Image& down, uint8 lineTag);

    void refreshToolState() override;
    void paintOverlay (Graphics&, const SxRect& visibleArea) override;

    SxPointListLineToolCallback* pointListCallback = nullptr;
    std::vector<SxPoint> linePoints;
    SxPoint lastPoint;
    SxRect lineBounds = kUnsetRect;
    uint8 lineTag;

    /** The owner draws the line when the picture is rendered; the tool then shows nothing. */
    bool renderThroughMainComponent = false;

private:
    void inputPressed (const MouseEvent&) override;
    void inputDragged (const MouseEvent&) override;
    void inputReleased (const MouseEvent&) override;
    void extendOutlines();

    // In the view. Each paint strokes only the points that are new.
    Path rimOutline, coreOutline;
    size_t outlinedPointCount = 0;
};
