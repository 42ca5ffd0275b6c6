#include "dormant/extras/tools/SxEyeDropperTool.h"

#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/core/Resources.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/host/LayerCallback.h"

SxRgbaPixel SxEyeDropperToolCallback::getColourAt (SxEyeDropperTool*, const SxPoint& imagePoint)
{
    auto* host = AppHost::getInstance();
    auto* document = host != nullptr ? host->getLayerCallback() : nullptr;
    auto* image = document != nullptr ? document->getSourceImage() : nullptr;

    if (image == nullptr)
        return {};

    return image->getPixel ((int) jlimit (0.0f, (float) image->width, imagePoint.x),
                            (int) jlimit (0.0f, (float) image->height, imagePoint.y));
}

SxEyeDropperTool::SxEyeDropperTool (const String& name, const Image& normal, const Image& over, const Image& down,
                                    SxEyeDropperToolCallback* callback)
    : SxTool (name, normal, over, down)
    , dropperCallback (callback)
{
}

void SxEyeDropperTool::setActive (bool on)
{
    SxTool::setActive (on);

    if (! on || documentView == nullptr)
        return;

    // Halved here, since not every platform heeds a cursor's scale. The tip is at the bottom left.
    const Image picture = getInterfaceImage ("eyedropper_cursor");
    const Image shown = picture.rescaled (picture.getWidth() / 2, picture.getHeight() / 2);
    documentView->getViewComponent().setMouseCursor (MouseCursor (shown, 1, shown.getHeight() - 1));
}

void SxEyeDropperTool::canvasMouseUp (const MouseEvent& event)
{
    if (documentView != nullptr && dropperCallback != nullptr)
        dropperCallback->colourPicked (this, documentView->viewToImage (viewPointOf (event)), event.mods.isShiftDown());
}

void SxEyeDropperTool::canvasMouseMove (const MouseEvent&)
{
    constexpr int reach = 42; // with the swatch's rim

    if (documentView == nullptr)
        return;

    auto& view = documentView->getViewComponent();
    const auto mouse = view.getMouseXYRelative();
    view.repaint (Rectangle<int> (std::exchange (lastMousePosition, mouse), mouse).expanded (reach));
}

void SxEyeDropperTool::paintOverlay (Graphics& g, const SxRect& visibleArea)
{
    if (documentView == nullptr || dropperCallback == nullptr)
        return;

    dropperCallback->paintOverCanvas (this, g, documentView, visibleArea);

    auto& view = documentView->getViewComponent();
    const auto mouse = view.getMouseXYRelative().toFloat();
    const SxPoint point = documentView->viewToImage ({ mouse.x, mouse.y }), size = documentView->getImageSize();

    if (point.x <= 0 || point.x >= size.x || point.y <= 0 || point.y >= size.y)
        return;

    const Rectangle<float> swatch (jmin (mouse.x + 10, (float) view.getWidth() - 36), jmax (mouse.y - 30, 4.0f), 30,
                                   30);
    const SxRgbaPixel colour = dropperCallback->getColourAt (this, point);

    const Graphics::ScopedSaveState state (g);
    g.setColour (Colour (colour.red, colour.green, colour.blue, colour.alpha));
    g.fillEllipse (swatch);
    g.setColour (Colours::white);
    g.drawEllipse (swatch, 2.0f);
}
