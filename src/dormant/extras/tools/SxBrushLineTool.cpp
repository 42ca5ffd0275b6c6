#include "dormant/extras/tools/SxBrushLineTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/core/ExpandBounds.h"
#include "framework/widgets/host/DocumentHost.h"

static SxPoint withPen (SxPoint point, const MouseEvent& event, float pressure)
{
    point.attr[0] = pressure;
    point.attr[1] = event.orientation;
    point.attr[2] = event.tiltX;
    point.attr[3] = event.tiltY;
    return point;
}

static SxPoint movedTo (SxPoint point, const SxPoint& place)
{
    point.x = place.x;
    point.y = place.y;
    return point;
}

SxBrushLineTool::SxBrushLineTool (const String& name, const Image& normal, const Image& over, const Image& down,
                                  bool shouldErase)
    : SxBrushTool (name, normal, over, down, shouldErase)
{
    areaMargin = 3;
}

void SxBrushLineTool::paintOverlay (Graphics& g, const SxRect& visibleArea)
{
    if (lineCallback != nullptr)
        lineCallback->paintLine (this, g, documentView, visibleArea);

    paintCursor (g, visibleArea);
}

// The line

bool SxBrushLineTool::isDrawingAllowed()
{
    lineRefused = lineRefused || lineCallback == nullptr || ! lineCallback->canDrawLine (this);
    return ! lineRefused;
}

bool SxBrushLineTool::beginLine (const SxPoint& start)
{
    linePressed = true;
    lineDragged = lineRefused = false;

    if (! isDrawingAllowed())
        return false;

    lastPoint = start;
    linePoints.clear();
    return true;
}

void SxBrushLineTool::record (SxPoint point)
{
    lineCallback->drawLineSegment (this, point, lastPoint, brush.get(), erases);
    linePoints.push_back (point);
    lastPoint = point;
}

/** The new points take the pointer's attributes. Gives the area that they and the pointer touch. */
SxRect SxBrushLineTool::extendLine (const SxPoint& pointer)
{
    SxRect area = dabArea (pointer);

    for (auto& place : dabPlacesUpTo (pointer))
    {
        record (movedTo (pointer, place));
        expandBounds (area, dabArea (place));
        expandBounds (dirtyArea, area);
        lineDragged = true;
    }

    return area;
}

void SxBrushLineTool::reportChange (const SxRect& area)
{
    lineCallback->lineChanged (this);

    if (lineCallback->shouldRenderArea())
        requestRender (area);
}

void SxBrushLineTool::finishLine()
{
    const SxRect area = dabArea (lastPoint);
    expandBounds (dirtyArea, area);
    lineCallback->lineChanged (this);
    lineCallback->lineFinished (this, linePoints);

    if (lineCallback->shouldRenderArea())
        requestRender (area);
}

// By hand

void SxBrushLineTool::inputPressed (const MouseEvent& event)
{
    if (! beginLine (withPen (imagePointOf (event), event, pressureOf (event))))
        return;

    if (brushFollowsZoom)
    {
        fitBrushToZoom (pressureOf (event));
        refreshToolState();
    }

    dirtyArea = dabArea (lastPoint);
    reportChange (dirtyArea);
}

void SxBrushLineTool::inputDragged (const MouseEvent& event)
{
    const float pressure = pressureOf (event);
    moveCursor (withPen (viewPointOf (event), event, pressure));

    if (! isDrawingAllowed())
        return;

    const SxPoint pointer = withPen (imagePointOf (event), event, pressure);
    SxRect area = dabArea (pointer);

    if (lineDragged)
    {
        area = extendLine (pointer);
    }
    else if (! dabPlacesUpTo (pointer).empty())
    {
        record (lastPoint);
        expandBounds (area, dabArea (lastPoint));
        expandBounds (dirtyArea, area);
        lineDragged = true;
    }
    else // a pen that rests on its start point is still being pressed down
    {
        lastPoint = withPen (lastPoint, event, jmax (lastPoint.attr[0], pressure));
    }

    reportChange (area);
}

void SxBrushLineTool::inputReleased (const MouseEvent& event)
{
    linePressed = false;
    const bool wasDragged = std::exchange (lineDragged, false);

    if (! isDrawingAllowed())
        return;

    lastPoint = movedTo (lastPoint, imagePointOf (event));

    if (! wasDragged)
        record (lastPoint);

    finishLine();
}

// An owner that has drawn a part of the line waits for its end.
void SxBrushLineTool::inputInterrupted()
{
    linePressed = false;

    if (std::exchange (lineDragged, false) && isDrawingAllowed())
        finishLine();
}

// From code

void SxBrushLineTool::pressAt (int x, int y)
{
    if (documentView == nullptr || ! beginLine (documentView->viewToImage ({ (float) x, (float) y })))
        return;

    record (lastPoint);
    dirtyArea = dabArea (lastPoint);
    reportChange (dirtyArea);
}

void SxBrushLineTool::dragTo (int x, int y)
{
    if (documentView == nullptr || ! isDrawingAllowed())
        return;

    moveCursor ({ (float) x, (float) y });
    reportChange (extendLine (documentView->viewToImage (cursorPosition)));
}

void SxBrushLineTool::releaseAt (int x, int y)
{
    linePressed = lineDragged = false;

    if (documentView == nullptr || ! isDrawingAllowed())
        return;

    lastPoint = documentView->viewToImage ({ (float) x, (float) y });
    finishLine();
    pinchActive = pinchActive && ! documentView->getActiveMouseEvents().empty();
}
