#include "dormant/extras/tools/SxBrushTool.h"

#include "dormant/effects/support/Bytes.h"
#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/image/Compositing.h"
#include "framework/widgets/host/DocumentHost.h"

SxBrushTool::SxBrushTool (const String& name, const Image& normal, const Image& over, const Image& down,
                          bool shouldErase)
    : DabbingTool (name, normal, over, down, shouldErase)
{
    areaMargin = 1;
}

// Strokes

void SxBrushTool::stamp (const SxPoint& point, float pressure)
{
    constexpr float erasingShare = 0.35f;
    auto* mask = brushCallback != nullptr ? brushCallback->getPaintMask() : nullptr;

    if (mask == nullptr)
        return;

    if (erases)
        return mask->eraseDab (nullptr, point, *brush, brushOpacity * erasingShare * pressure);

    const float strength = brushOpacity * 255 * pressure;
    mask->paintDab (nullptr, point, toByte (strength <= 1 ? strength * 255 : strength), *brush, 1);
}

void SxBrushTool::fitBrushToZoom (float pressure)
{
    if (const float diameter = std::trunc (brushSize / documentView->getZoom()); diameter != brush->diameter)
        replaceBrush (diameter, brushOpacity * pressure);
}

void SxBrushTool::inputPressed (const MouseEvent& event)
{
    if (brushFollowsZoom)
        fitBrushToZoom (pressureOf (event));

    DabbingTool::inputPressed (event);
}

void SxBrushTool::inputDragged (const MouseEvent& event)
{
    moveCursor (viewPointOf (event));
    DabbingTool::inputDragged (event);
}

void SxBrushTool::inputReleased (const MouseEvent& event)
{
    DabbingTool::inputReleased (event);
    endStroke();
}

// The dabs are in the mask already: the owner has to hear of them.
void SxBrushTool::inputInterrupted()
{
    if (strokePainted)
        endStroke();
}

void SxBrushTool::endStroke()
{
    if (brushCallback != nullptr)
        brushCallback->brushStrokeEnded (this);
}

// The cursor

void SxBrushTool::setBrushSize (float size)
{
    const float radius = jmax (brushSize, size) * 0.5f + 1;
    DabbingTool::setBrushSize (size);

    if (documentView != nullptr && hasCursorPosition())
        repaintViewArea (documentView, squareAround (cursorPosition, radius * documentView->getZoom()));
}

void SxBrushTool::repaintCursor()
{
    const float reach = (cursorImage != nullptr ? (float) cursorImage->width * 0.25f : 0.0f) + 1;
    const float x = cursorPosition.x, y = cursorPosition.y;

    if (hasCursorPosition())
        repaintViewArea (documentView, { x - reach, y - reach, x + 2 * reach, y + 2 * reach });
}

void SxBrushTool::moveCursor (const SxPoint& viewPoint)
{
    repaintCursor();
    cursorPosition = viewPoint;
    repaintCursor();
}

void SxBrushTool::canvasMouseMove (const MouseEvent& event) { moveCursor (viewPointOf (event)); }

void SxBrushTool::canvasMouseEnter (const MouseEvent&)
{
    if (documentView != nullptr)
        documentView->getViewComponent().setMouseCursor (MouseCursor::NoCursor);
}

void SxBrushTool::canvasMouseExit (const MouseEvent&)
{
    moveCursor (outsideView);

    if (documentView != nullptr)
        documentView->getViewComponent().setMouseCursor (MouseCursor::NormalCursor);
}

void SxBrushTool::buildOutlineCursor (float zoom)
{
    // A soft brush looks smaller than it is.
    const float faintShare = jlimit (0.0f, 0.15f, brushSoftness * 0.15f);
    const int side = jlimit (8, 2048, toInt (std::trunc ((1 - faintShare) * brushSize) * 2 * zoom));
    cursorToolkitImage = Image (Image::ARGB, side, side, true);

    {
        Graphics g (cursorToolkitImage);
        const auto ring = cursorToolkitImage.getBounds().reduced (3).toFloat();
        g.setColour (Colours::black.withAlpha ((uint8) 100));
        g.drawEllipse (ring, 4.0f);
        g.setColour (Colours::white);
        g.drawEllipse (ring, 2.0f);
    }

    cursorImage = makeRef<SxImageRgbaBytes> (cursorToolkitImage);
}

void SxBrushTool::buildDabCursor (float zoom)
{
    SxBrush shown (std::trunc (2 * zoom * brushSize), brush->softness, brush->opacity);
    cursorImage = cursorPictureOf (*shown.getScaledDab (1), 55);
    cursorImage->toJuceImage (cursorToolkitImage);
}

void SxBrushTool::refreshToolState()
{
    if (documentView == nullptr || ! active)
        return;

    if (outlineCursor)
        buildOutlineCursor (documentView->getZoom());
    else
        buildDabCursor (documentView->getZoom());

    documentView->getViewComponent().setMouseCursor (MouseCursor::NoCursor);
}

// Painting

void SxBrushTool::paintCursor (Graphics& g, const SxRect&)
{
    if (cursorImage == nullptr || ! hasCursorPosition())
        return;

    const float half = (float) cursorImage->width * 0.25f;
    const Rectangle<int> place ((int) (cursorPosition.x - half), (int) (cursorPosition.y - half), (int) (2 * half),
                                (int) (2 * half));
    g.setOpacity (1.0f);
    g.drawImage (cursorToolkitImage, place.toFloat());
}

void SxBrushTool::paintOverlay (Graphics& g, const SxRect& visibleArea)
{
    const bool showsMask = pressActive && ! maskPreviewHidden && brushCallback != nullptr;

    if (auto* mask = showsMask ? brushCallback->getPaintMask() : nullptr)
    {
        SxImageRgbaBytes preview (mask->width, mask->height);
        fillColourThroughMask (preview, { 255, 255, 0, 0 }, *mask);
        drawOverDocument (g, preview);
    }

    paintCursor (g, visibleArea);
}
