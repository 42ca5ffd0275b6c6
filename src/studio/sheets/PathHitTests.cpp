#include "studio/sheets/PathHitTests.h"

bool rectanglesOverlap (const Rectangle<float>& a, const Rectangle<float>& b) { return a.intersects (b); }

static bool hasPartStartingIn (const Path& path, const Rectangle<float>& area)
{
    for (Path::Iterator element (path); element.next();)
        if (element.elementType == Path::Iterator::startNewSubPath && area.contains (element.x1, element.y1))
            return true;

    return false;
}

bool pathTouchesRect (const Path& path, const Rectangle<float>& area)
{
    if (! rectanglesOverlap (path.getBounds(), area))
        return false;

    const Point<float> corners[] = { area.getTopLeft(), area.getTopRight(), area.getBottomRight(),
                                     area.getBottomLeft() };

    for (const auto& corner : corners)
        if (path.contains (corner))
            return true;

    if (hasPartStartingIn (path, area))
        return true;

    for (int i = 0; i < 4; ++i)
        if (path.intersectsLine ({ corners[i], corners[(i + 1) % 4] }))
            return true;

    return false;
}
