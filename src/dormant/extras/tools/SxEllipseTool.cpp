#include "dormant/extras/tools/SxEllipseTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/widgets/host/DocumentHost.h"

namespace
{
constexpr float grabDistance = 30; // view pixels
constexpr float leastRadius = 20;  // picture pixels
const Colour grey (128, 128, 128);
}

// The list

void SxEllipseTool::addEllipse (const SxEllipseShape& ellipse)
{
    auto& ellipses = ellipseCallback->getEllipses();

    if ((int) ellipses.size() >= maxEllipses)
        return;

    ellipses.push_back (ellipse);

    for (auto& each : ellipses)
        each.marked = &each == &ellipses.back();

    ellipseCallback->ellipsesChanged();
}

void SxEllipseTool::removeSelectedEllipses (bool allowEmpty)
{
    auto& ellipses = ellipseCallback->getEllipses();

    if (ellipses.size() < (allowEmpty ? 1u : 2u))
        return;

    ellipses.erase (std::remove_if (ellipses.begin(), ellipses.end(), [] (auto& each) { return each.marked; }),
                    ellipses.end());

    if (! ellipses.empty())
        ellipses.front().marked = true;

    ellipseCallback->ellipsesChanged();
}

void SxEllipseTool::setActive (bool on)
{
    if (on != active)
        overlayHidden = false;

    SingleInputTool::setActive (on);
}

// Gestures

std::array<SxPoint, 5> SxEllipseTool::handlesInView (SxEllipseShape ellipse) const
{
    ellipse.updateAngleCache();
    std::array<SxPoint, 5> handles;

    for (int i = topHandle; i <= moving; ++i)
        handles[(size_t) i] = documentView->imageToView (i == moving ? ellipse.center : ellipse.getHandlePosition (i));

    return handles;
}

SxEllipseTool::DragMode SxEllipseTool::findHit (const SxEllipseShape& ellipse) const
{
    const auto handles = handlesInView (ellipse);
    const auto distanceOf = [this] (const SxPoint& handle) { return pointDistance (handle, lastPressPosition); };
    const auto nearest = std::min_element (handles.begin(), handles.end(),
                                           [&] (auto& a, auto& b) { return distanceOf (a) < distanceOf (b); });

    if (distanceOf (*nearest) < grabDistance)
        return (DragMode) (nearest - handles.begin());

    return ellipse.containsPoint (documentView->viewToImage (lastPressPosition)) ? moving : nothingHit;
}

void SxEllipseTool::inputPressed (const MouseEvent& event)
{
    auto& ellipses = ellipseCallback->getEllipses();
    const SxPoint point = imagePointOf (event);
    lastPressPosition = viewPointOf (event);
    dragMode = nothingHit;

    if (overlayHidden)
        return;

    for (auto& ellipse : ellipses)
    {
        ellipse.updateAngleCache();

        if (ellipse.marked && dragMode == nothingHit)
        {
            dragMode = findHit (ellipse);
            pressSnapshot = ellipse;
            grabOffset = differenceOf (ellipse.center, point);
        }
    }

    const auto under =
        std::find_if (ellipses.begin(), ellipses.end(), [&] (auto& each) { return each.containsPoint (point); });

    if (dragMode != nothingHit || under == ellipses.end())
        return;

    for (auto& ellipse : ellipses)
        ellipse.marked = &ellipse == &*under;

    pressSnapshot = *under;
    dragMode = selectionChanged;
}

/** The last selected one, else the first; null when the press holds none. */
SxEllipseShape* SxEllipseTool::getDraggedEllipse()
{
    auto& ellipses = ellipseCallback->getEllipses();

    if (dragMode > moving || ellipses.empty())
        return nullptr;

    const auto selected = std::find_if (ellipses.rbegin(), ellipses.rend(), [] (auto& each) { return each.marked; });
    return selected != ellipses.rend() ? &*selected : &ellipses.front();
}

void SxEllipseTool::dragHandle (SxEllipseShape& ellipse, const SxPoint& pointer, bool keepProportions) const
{
    constexpr double pi = MathConstants<double>::pi;
    const bool onXAxis = dragMode == rightHandle || dragMode == leftHandle;
    const bool opposite = dragMode == bottomHandle || dragMode == leftHandle;
    const SxPoint arm = differenceOf (pointer, ellipse.center);
    ellipse.angle = (onXAxis ? pi / 2 : 0) - std::atan2 ((double) arm.x, (double) arm.y) + (opposite ? pi : 0);

    float& dragged = onXAxis ? ellipse.radius.x : ellipse.radius.y;
    float& other = onXAxis ? ellipse.radius.y : ellipse.radius.x;

    if (const float radius = vectorLength (arm); radius > leastRadius)
    {
        if (keepProportions && dragged > 0)
            other *= radius / dragged;

        dragged = radius;
    }

    ellipse.updateAngleCache();
}

void SxEllipseTool::inputDragged (const MouseEvent& event)
{
    if (auto* ellipse = getDraggedEllipse())
    {
        if (dragMode == moving)
            ellipse->center = sumOf (imagePointOf (event), grabOffset);
        else
            dragHandle (*ellipse, imagePointOf (event), event.mods.isShiftDown());
    }

    repaintCanvas();
}

void SxEllipseTool::reportEdit()
{
    const auto placeOf = [] (const SxEllipseShape& e)
    { return std::tie (e.center.x, e.center.y, e.radius.x, e.radius.y, e.angle); };

    if (auto* ellipse = getDraggedEllipse(); ellipse != nullptr && placeOf (*ellipse) != placeOf (pressSnapshot))
        ellipseCallback->ellipsesChanged();
}

void SxEllipseTool::inputReleased (const MouseEvent& event)
{
    overlayHidden = dragMode == nothingHit && event.mouseWasClicked() && ! overlayHidden;
    repaintCanvas();
    reportEdit();
}

// Painting

void SxEllipseTool::paintOverlay (Graphics& g, const SxRect&)
{
    if (overlayHidden || documentView == nullptr)
        return;

    for (auto& ellipse : ellipseCallback->getEllipses())
    {
        const SxPoint centre = documentView->imageToView (ellipse.center);
        const float width = 2 * ellipse.radius.x * documentView->getZoom(),
                    height = 2 * ellipse.radius.y * documentView->getZoom();

        Path outline;
        outline.addEllipse (-width / 2, -height / 2, width, height);
        outline.applyTransform (AffineTransform::rotation ((float) ellipse.angle).translated (centre.x, centre.y));
        g.setColour (grey.withAlpha ((uint8) 150));
        g.strokePath (outline, PathStrokeType (3.0f));
        g.setColour (Colours::white.withAlpha ((uint8) 150));
        g.strokePath (outline, PathStrokeType (2.0f));
    }

    for (auto& ellipse : ellipseCallback->getEllipses())
    {
        if (! ellipse.marked)
            continue;

        for (auto [colour, diameter] : { std::pair (grey, 16.0f), std::pair (Colours::white, 14.0f) })
        {
            g.setColour (colour);

            for (auto& handle : handlesInView (ellipse))
                g.fillEllipse (discAround (handle, diameter));
        }
    }
}
