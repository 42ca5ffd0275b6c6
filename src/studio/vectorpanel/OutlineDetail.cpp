#include "studio/vectorpanel/OutlineDetail.h"

bool countPathPoints (const std::vector<Path>& paths, int& points, int& contours, const CancelCallback& cancelled)
{
    points = contours = 0;
    Rectangle<float> bounds;

    for (const auto& path : paths)
        bounds = bounds.getUnion (path.getBounds());

    const auto tolerance = jmax (0.0001f, 0.0005f * jmax (bounds.getWidth(), bounds.getHeight()));

    for (const auto& path : paths)
    {
        for (PathFlatteningIterator segment (path, {}, tolerance); segment.next(); ++points)
        {
            if (points % 1024 == 0 && cancelled && cancelled())
                return false;

            if (segment.subPathIndex == 0)
                ++contours;
        }
    }

    return true;
}
