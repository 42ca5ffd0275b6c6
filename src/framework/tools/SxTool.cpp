#include "framework/tools/SxTool.h"

#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/host/LaunchKind.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/host/SxToolCallback.h"

// The look on a strip of 24 x 24 buttons is that of the pictures alone, so no state changes their opacity.
SxTool::SxTool (const String& name, const Image& normal, const Image& over, const Image& down)
    : ImageButton (name)
    , toolUIComponent (std::make_unique<SxComponent> ("toolUIComponent"))
    , normalImage (normal)
    , overImage (over)
    , downImage (down)
{
    showImages();
    addListener (this);
}

SxTool::~SxTool() { removeListener (this); }

void SxTool::showImages()
{
    const Colour none = Colours::transparentBlack;
    setImages (false, true, true, active && downImage.isValid() ? downImage : normalImage, 1.0f, none, overImage, 1.0f,
               none, downImage, 1.0f, none);
}

void SxTool::refreshUI()
{
    for (auto* child : toolUIComponent->getChildren())
        if (auto* control = dynamic_cast<SxUpdateComponent*> (child))
            control->updateComponent();
}

void SxTool::setActive (bool on)
{
    active = on;

    if (firstToolCallback != nullptr)
        firstToolCallback->toolActivated (this, on);

    if (toolCallback != nullptr)
        toolCallback->toolActivated (this, on);

    showImages();

    if (! on && documentView != nullptr)
        documentView->getViewComponent().setMouseCursor (MouseCursor::NormalCursor);
}

void SxTool::repaintCanvas()
{
    if (documentView != nullptr)
        documentView->getViewComponent().repaint();
}

void SxTool::buttonClicked (Button* button)
{
    auto* host = AppHost::getInstance();
    auto* callback = host != nullptr ? host->getLayerCallback() : nullptr;

    if (button == this && callback != nullptr)
        callback->setActiveTool (active ? nullptr : this);
}

// Two fingers zoom and move the picture, where the launch kind is that of a touch device.

namespace
{
struct Fingers
{
    Point<float> middle;
    float distance = 0.0f;
};

bool findTwoFingers (DocumentHost* view, Fingers& fingers)
{
    auto* host = AppHost::getInstance();

    if (view == nullptr || host == nullptr || ! host->isLaunchKind (LaunchKind::anyBackdropHost))
        return false;

    const auto events = view->getActiveMouseEvents();

    if (events.size() != 2)
        return false;

    fingers.middle = (events[0].position + events[1].position) * 0.5f;
    fingers.distance = events[0].position.getDistanceFrom (events[1].position);
    return fingers.distance > 0.0f;
}
}

void SxTool::canvasMouseDown (const MouseEvent&)
{
    Fingers fingers;

    if (findTwoFingers (documentView, fingers))
    {
        gestureMidpoint = { fingers.middle.x, fingers.middle.y };
        gestureDistance = fingers.distance;
    }
}

void SxTool::canvasMouseDrag (const MouseEvent&)
{
    Fingers fingers;

    if (isZeroPoint (gestureMidpoint) || ! findTwoFingers (documentView, fingers))
        return;

    const SxPoint held = documentView->viewToImage (gestureMidpoint);
    const float zoom = jlimit (0.125f, 16.0f, documentView->getZoom() * fingers.distance / gestureDistance);
    documentView->setZoomAndOffset (zoom, fingers.middle - Point<float> (held.x, held.y) * zoom);

    gestureMidpoint = { fingers.middle.x, fingers.middle.y };
    gestureDistance = fingers.distance;
    repaintCanvas();
    refreshToolState();
}

void SxTool::canvasMouseUp (const MouseEvent&)
{
    if (documentView == nullptr || documentView->getActiveMouseEvents().size() < 2)
        gestureMidpoint = {};
}
