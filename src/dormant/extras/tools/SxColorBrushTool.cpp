#include "dormant/extras/tools/SxColorBrushTool.h"

#include "framework/image/SxImageRgbaBytes.h"
#include "framework/widgets/host/DocumentHost.h"

SxColorBrushTool::SxColorBrushTool (const String& name, const Image& normal, const Image& over, const Image& down,
                                    bool shouldErase)
    : DabbingTool (name, normal, over, down, shouldErase)
{
}

void SxColorBrushTool::stamp (const SxPoint& point, float)
{
    auto* target = getTarget();

    if (target == nullptr)
        return;

    if (erases)
        target->eraseDab (nullptr, point, *brush);
    else
        target->paintDab (nullptr, point, brushColour, *brush, 1);
}

void SxColorBrushTool::refreshToolState()
{
    if (documentView == nullptr || ! active)
        return;

    Image image;
    cursorPictureOf (*brush->getScaledDab (documentView->getZoom()), 25)->toJuceImage (image);
    documentView->getViewComponent().setMouseCursor (MouseCursor (image, image.getWidth() / 2, image.getHeight() / 2));
}

void SxColorBrushTool::paintOverlay (Graphics& g, const SxRect&)
{
    if (auto* target = pressActive && ! previewHidden ? getTarget() : nullptr)
        drawOverDocument (g, *target);
}
