#include "engine/design/KelvaneTraceResult.h"

void KelvaneTraceResult::cropToContent()
{
    Rectangle<float> content;

    for (auto& piece : pieces)
        if (const auto bounds = piece.outline.getBounds(); ! bounds.isEmpty())
            content = content.isEmpty() ? bounds : content.getUnion (bounds);

    const auto area = content.getSmallestIntegerContainer().getIntersection ({ width, height });

    if (area.isEmpty() || area == Rectangle<int> (width, height))
        return;

    for (auto& piece : pieces)
        piece.outline.applyTransform (AffineTransform::translation (-area.getPosition().toFloat()));

    width = area.getWidth();
    height = area.getHeight();
}
