#include "dormant/extras/tools/CanvasAreas.h"

#include "dormant/effects/support/Bytes.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/DocumentHost.h"

SxRect wholeBoxOf (const SxPoint& a, const SxPoint& b)
{
    return { std::trunc (jmin (a.x, b.x)), std::trunc (jmin (a.y, b.y)), std::trunc (jmax (a.x, b.x)),
             std::trunc (jmax (a.y, b.y)) };
}

SxPoint pointTowards (const SxPoint& from, const SxPoint& to, double distance)
{
    const double dx = (double) to.x - from.x, dy = (double) to.y - from.y, length = std::hypot (dx, dy);
    return { (float) (from.x + dx / length * distance), (float) (from.y + dy / length * distance) };
}

Rectangle<int> pixelsOf (const SxRect& area)
{
    return { toInt (area.left), toInt (area.top), toInt (area.right - area.left + 1),
             toInt (area.bottom - area.top + 1) };
}

Rectangle<float> discAround (const SxPoint& centre, float diameter)
{
    return Rectangle<float> (diameter, diameter).withCentre ({ centre.x, centre.y });
}

void repaintViewArea (DocumentHost* view, const SxRect& viewArea)
{
    if (view != nullptr)
        view->getViewComponent().repaint (pixelsOf (viewArea));
}

void requestRender (const SxRect& imageArea, bool interactive)
{
    if (auto* host = AppHost::getInstance())
        host->renderArea (imageArea, interactive);
}
