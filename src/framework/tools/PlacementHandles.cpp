#include "framework/tools/PlacementHandles.h"

#include "framework/tools/SxFunItem.h"
#include "framework/widgets/host/DocumentHost.h"

namespace PlacementHandles
{
bool isLocked (const SxPlacement& placement)
{
    auto* item = dynamic_cast<const SxFunItem*> (&placement);
    return item != nullptr && item->locked;
}

Colour colourOf (const SxPlacement& item) { return isLocked (item) ? lockedColour : normalColour; }

bool isSmall (const DocumentHost& view, const SxTransform& item)
{
    return pointDistance (getCorner (view, item, 0), getCorner (view, item, 3)) < 50.0f;
}

SxPoint getCorner (const DocumentHost& view, const SxTransform& item, int corner)
{
    return view.imageToView (item.corners[corner]);
}

SxPoint getKnob (const DocumentHost& view, const SxTransform& item)
{
    const SxPoint centre = view.imageToView (item.center);
    const double distance = view.getZoom() * item.scale.y / 2 + knobDistance;
    return { (float) (centre.x + std::sin (item.orientation) * distance),
             (float) (centre.y + std::cos (item.orientation) * distance) };
}

int findHandle (const DocumentHost& view, const SxTransform& item, const SxPoint& pointer)
{
    float nearest = hitRadius;
    int found = noHandle;

    const auto consider = [&] (const SxPoint& place, int handle)
    {
        if (const float distance = pointDistance (pointer, place); distance < nearest)
        {
            nearest = distance;
            found = handle;
        }
    };

    if (isSmall (view, item))
        consider (view.imageToView (item.center), noHandle);

    for (int corner = 0; corner < 4; ++corner)
        consider (getCorner (view, item, corner), corner);

    consider (getKnob (view, item), knob);
    return found;
}

double angleTowards (const SxPoint& centre, const SxPoint& place)
{
    return std::atan2 ((double) place.x - centre.x, (double) place.y - centre.y);
}

void drawOutline (Graphics& g, const DocumentHost& view, const SxTransform& item, float thickness)
{
    Path outline;

    for (const int corner : { 0, 2, 3, 1 })
    {
        const SxPoint point = getCorner (view, item, corner);

        if (corner == 0)
            outline.startNewSubPath (point.x, point.y);
        else
            outline.lineTo (point.x, point.y);
    }

    outline.closeSubPath();

    // A white line has to be seen on white paper, too.
    g.saveState();
    g.setColour (Colours::black.withAlpha (0.3f));
    g.strokePath (outline, PathStrokeType (thickness + 2.0f));
    g.restoreState();
    g.strokePath (outline, PathStrokeType (thickness));
}

void drawDisc (Graphics& g, const SxPoint& centre, float diameter, Colour colour)
{
    const auto disc = Rectangle<float> (diameter, diameter).withCentre ({ centre.x, centre.y });
    g.setColour (Colours::grey.withMultipliedAlpha (colour.getFloatAlpha()));
    g.fillEllipse (disc);
    g.setColour (colour);
    g.fillEllipse (disc.reduced (1.0f));
}

void drawCorners (Graphics& g, const DocumentHost& view, const SxTransform& item, Colour colour)
{
    for (int corner = 0; corner < 4; ++corner)
        drawDisc (g, getCorner (view, item, corner), discSize, colour);
}

void drawKnob (Graphics& g, const DocumentHost& view, const SxTransform& item, Colour colour)
{
    const SxPoint centre = view.imageToView (item.center), place = getKnob (view, item);
    g.setColour (colour);
    g.drawLine (centre.x, centre.y, place.x, place.y, 2.0f);
    drawDisc (g, place, 12.0f, colour);
}
}
