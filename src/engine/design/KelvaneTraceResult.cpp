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

    const auto toArea = AffineTransform::translation (-area.getPosition().toFloat());
    leftOut.applyTransform (toArea);

    for (auto& piece : pieces)
        piece.outline.applyTransform (toArea);

    width = area.getWidth();
    height = area.getHeight();
}
