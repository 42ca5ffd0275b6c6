#include "dormant/extras/tools/SegmentEditingTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "dormant/extras/tools/HandleButtons.h"
#include "framework/appframe/GenericAppComponent.h"
#include "framework/core/ExpandBounds.h"
#include "framework/widgets/host/DocumentHost.h"

namespace
{
// In pixels of the view
constexpr float grabDistance = 25, buttonSlack = 3, handleSize = 10;

// In pixels of the picture
constexpr float lineGrabDistance = 25, leastNewLength = 10, leastMovement = 5;

const Colour shade (40, 40, 40);
}

SxSegment SegmentEditingTool::lineBetween (const SxPoint& from, const SxPoint& to)
{
    SxSegment line (from, to);
    line.updateDirection();
    return line;
}

bool SegmentEditingTool::isRenderingHighResolution()
{
    auto* main = GenericAppComponent::getInstance();
    return main != nullptr && main->highResolutionRendering;
}

SxSegment* SegmentEditingTool::getSelectedLine()
{
    return isPositiveAndBelow (selectedIndex, getLines().size()) ? &getLines()[(size_t) selectedIndex] : nullptr;
}

// Pressing

float SegmentEditingTool::getGrabDistance() const { return grabDistance / documentView->getZoom(); }

bool SegmentEditingTool::holdsWholeLine (const SxPoint& point) const
{
    return pointDistance (point, pointMidpoint (workSegment.mPt1, workSegment.mPt2)) < getGrabDistance()
           || workSegment.distanceToPoint (point) < lineGrabDistance;
}

SegmentEditingTool::Hit SegmentEditingTool::findHitOnSelected (const SxPoint& viewPoint)
{
    auto* line = getSelectedLine();

    if (line == nullptr)
        return Hit::nothing;

    workSegment = lineBetween (line->mPt1, line->mPt2);
    const SxPoint middle = documentView->imageToView (pointMidpoint (line->mPt1, line->mPt2));

    for (auto& button : getButtons())
        if (grownBounds (HandleButtons::rectAt (middle, button.place), buttonSlack).containsInclusive (viewPoint))
            return button.kind;

    if (pointDistance (pressPoint, line->mPt1) < getGrabDistance())
        return Hit::firstEnd;

    if (pointDistance (pressPoint, line->mPt2) < getGrabDistance())
        return Hit::secondEnd;

    return holdsWholeLine (pressPoint) ? Hit::wholeLine : Hit::nothing;
}

SegmentEditingTool::Hit SegmentEditingTool::selectLineAtPress()
{
    for (int i = 0; i <= getLastIndex(); ++i)
    {
        auto& line = getLines()[(size_t) i];
        line.updateDirection();

        if (line.distanceToPoint (pressPoint) < getGrabDistance())
        {
            selectSegment (i);
            return Hit::otherLine;
        }
    }

    return Hit::nothing;
}

void SegmentEditingTool::inputPressed (const MouseEvent& event)
{
    hitKind = Hit::nothing;
    pressPoint = lastDragPoint = imagePointOf (event);

    if (overlayHidden)
        return;

    hitKind = findHitOnSelected (viewPointOf (event));

    if (hitKind == Hit::nothing)
        hitKind = selectLineAtPress();

    repaintCanvas();
}

// Dragging

void SegmentEditingTool::dragLine (SxSegment& line, const SxPoint& pointer) const
{
    const SxPoint movement = differenceOf (pointer, lastDragPoint);

    switch (hitKind)
    {
        case Hit::firstEnd: line = lineBetween (pointer, line.mPt2); break;
        case Hit::secondEnd: line = lineBetween (line.mPt1, pointer); break;
        case Hit::wholeLine: line = lineBetween (sumOf (line.mPt1, movement), sumOf (line.mPt2, movement)); break;
        default: break;
    }
}

void SegmentEditingTool::repaintSelected()
{
    if (auto* line = getSelectedLine())
    {
        const SxRect box = wholeBoxOf (documentView->imageToView (line->mPt1), documentView->imageToView (line->mPt2));
        documentView->getViewComponent().repaint (pixelsOf (box).expanded (22 + 5));
    }
}

void SegmentEditingTool::inputDragged (const MouseEvent& event)
{
    if (overlayHidden || hitKind == Hit::deleteButton || hitKind == Hit::cloneButton || hitKind == Hit::editButton)
        return;

    if (! std::exchange (dragStarted, true))
        repaintCanvas(); // the buttons go, and they may lie far outside the line's box

    const SxPoint pointer = imagePointOf (event);
    repaintSelected();

    if (hitKind == Hit::nothing && pointDistance (pointer, pressPoint) > leastNewLength)
    {
        selectedIndex = getLastIndex() + 1;
        hitKind = Hit::secondEnd;
        appendLine (lineBetween (pressPoint, pointer));
    }
    else if (auto* line = getSelectedLine())
    {
        dragLine (*line, pointer);
    }

    lastDragPoint = pointer;
    repaintSelected();
}

// Releasing

void SegmentEditingTool::endGesture (const SxPoint& pointer)
{
    dragStarted = false;

    if (hitKind == Hit::firstEnd || hitKind == Hit::secondEnd
        || (hitKind == Hit::wholeLine && pointDistance (pointer, pressPoint) >= leastMovement))
        reportEdit();
}

void SegmentEditingTool::inputInterrupted()
{
    if (dragStarted)
        endGesture (lastDragPoint);
}

void SegmentEditingTool::inputReleased (const MouseEvent& event)
{
    endGesture (imagePointOf (event));

    if (hitKind == Hit::nothing)
        overlayHidden = ! overlayHidden;

    for (auto& button : getButtons())
        if (button.kind == hitKind && getSelectedLine() != nullptr)
            buttonReleased (hitKind);

    repaintCanvas();
}

// Painting

void SegmentEditingTool::paintHandles (Graphics& g, const SxPoint& first, const SxPoint& second) const
{
    const SxPoint middle = pointMidpoint (first, second);

    for (auto& handle : { middle, first, second })
    {
        g.setColour (Colours::white.withAlpha ((uint8) 230));
        g.fillEllipse (discAround (handle, handleSize));
        g.setColour (shade.withAlpha ((uint8) 75));
        g.drawEllipse (discAround (handle, handleSize), 2.0f);
    }

    if (! dragStarted)
        for (auto& button : getButtons())
            HandleButtons::draw (g, button.pictureName, HandleButtons::rectAt (middle, button.place));
}

void SegmentEditingTool::paintLines (Graphics& g)
{
    if (documentView == nullptr)
        return;

    const Graphics::ScopedSaveState state (g);

    for (auto& line : getLines())
    {
        const SxPoint first = documentView->imageToView (line.mPt1), second = documentView->imageToView (line.mPt2);
        g.setColour (shade.withAlpha ((uint8) 100));
        g.drawLine (first.x, first.y, second.x, second.y, 3.0f);
        g.setColour (Colours::white.withAlpha ((uint8) 155));
        g.drawLine (first.x, first.y, second.x, second.y, 1.0f);

        if (&line == getSelectedLine())
            paintHandles (g, first, second);
    }
}
