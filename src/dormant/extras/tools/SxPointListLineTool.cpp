#include "dormant/extras/tools/SxPointListLineTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/core/ExpandBounds.h"
#include "framework/core/Polyline.h"
#include "framework/widgets/host/DocumentHost.h"

static const PathStrokeType rimStroke (3.0f), coreStroke (2.0f);

SxPointListLineTool::SxPointListLineTool (const String& name, const Image& normal, const Image& over, const Image& down,
                                          uint8 tag)
    : SingleInputTool (name, normal, over, down)
    , lineTag (tag)
{
}

/** The outlines are in the view's coordinates. */
void SxPointListLineTool::refreshToolState()
{
    rimOutline.clear();
    coreOutline.clear();
    outlinedPointCount = 0;
}

void SxPointListLineTool::inputPressed (const MouseEvent& event)
{
    refreshToolState();
    lastPoint = imagePointOf (event);
    linePoints = { lastPoint };
    lineBounds = squareAround (lastPoint, 0);

    if (renderThroughMainComponent)
        requestRender (lineBounds);
    else
        repaintCanvas();
}

void SxPointListLineTool::inputDragged (const MouseEvent& event)
{
    const SxPoint pointer = imagePointOf (event);
    const SxRect box = wholeBoxOf (lastPoint, pointer);

    if (const int steps = (int) pointDistance (lastPoint, pointer); steps > 0)
    {
        for (int i = 1; i <= steps; ++i)
            linePoints.push_back (pointTowards (lastPoint, pointer, i));

        lastPoint = pointer;
        expandBounds (lineBounds, box);
    }

    // The end mark may lie a pixel of the picture beyond the box, which is much when that is magnified.
    if (renderThroughMainComponent)
        requestRender (box);
    else
        repaintViewArea (documentView, grownBounds (documentView->imageRectToView (box), 10 + documentView->getZoom()));
}

void SxPointListLineTool::inputReleased (const MouseEvent& event)
{
    constexpr float reportedSpacing = 10;

    lastPoint = imagePointOf (event);
    linePoints.push_back (lastPoint);
    lineBounds.expandToInclude (lastPoint);
    linePoints = resamplePolyline (linePoints, reportedSpacing);

    if (! renderThroughMainComponent)
        repaintCanvas();

    if (pointListCallback == nullptr)
        return;

    if (event.mouseWasClicked())
        pointListCallback->pointClicked (lastPoint, lineTag);
    else
        pointListCallback->lineFinished (linePoints, lineTag);
}

void SxPointListLineTool::extendOutlines()
{
    Path piece;

    for (size_t i = outlinedPointCount > 0 ? outlinedPointCount - 1 : 0; i < linePoints.size(); ++i)
    {
        const SxPoint point = documentView->imageToView (linePoints[i]);

        if (i + 1 <= jmax ((size_t) 1, outlinedPointCount))
            piece.startNewSubPath (point.x, point.y);
        else
            piece.lineTo (point.x, point.y);
    }

    outlinedPointCount = linePoints.size();

    Path stroked;
    rimStroke.createStrokedPath (stroked, piece);
    rimOutline.addPath (stroked);
    coreStroke.createStrokedPath (stroked, piece);
    coreOutline.addPath (stroked);
}

void SxPointListLineTool::paintOverlay (Graphics& g, const SxRect&)
{
    if (! pressActive || renderThroughMainComponent || linePoints.empty() || isZeroPoint (documentView->getImageSize()))
        return;

    const Colour grey (128, 128, 128);
    Path endMarks;

    for (auto& end : { linePoints.front(), linePoints.back() })
        endMarks.addEllipse (discAround (documentView->imageToView (end), 10));

    g.setColour (grey);
    g.strokePath (endMarks, rimStroke);
    g.setColour (Colours::white);
    g.strokePath (endMarks, coreStroke);

    extendOutlines();
    g.setColour (grey);
    g.fillPath (rimOutline);
    g.setColour (Colours::white);
    g.fillPath (coreOutline);
}
