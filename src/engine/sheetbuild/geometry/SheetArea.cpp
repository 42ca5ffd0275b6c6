#include "engine/sheetbuild/geometry/SheetArea.h"

#include "engine/sheetbuild/geometry/SheetPieces.h"

namespace
{
constexpr double tolerance = 0.05;

bool isOn (const EdgeTree& outline, PolygonPoint p) { return outline.contains (p) || outline.isWithin (p, tolerance); }
}

SheetArea::SheetArea (const Polygons& sheetOutline)
    : outline (sheetOutline)
{
    for (auto& part : splitIntoPieceTrees (sheetOutline))
        parts.emplace_back (part);
}

bool SheetArea::containsLine (Point<float> a, Point<float> b) const
{
    return containsLine (PolygonPoint (a.x, a.y), PolygonPoint (b.x, b.y));
}

bool SheetArea::containsLine (PolygonPoint a, PolygonPoint b) const
{
    constexpr double stride = 4;

    if (isPlain())
        return true;

    // From each crossing with the outline to the next, a short stretch at a time: most lines that leave do so soon.
    const auto length = std::sqrt (squaredDistanceBetween (a, b));
    const auto along = (b - a) * (1 / jmax (length, tolerance));
    std::vector<double> crossings;
    double last = 0;

    const auto isOnSheetUpTo = [&] (double next)
    {
        const auto middle = a + along * ((last + next) / 2);
        return next - std::exchange (last, next) <= tolerance || isOn (*outline, middle);
    };

    for (double start = 0; start < length; start += stride)
    {
        const auto end = jmin (start + stride, length);
        crossings.clear();

        outline->visitNear (a + along * start, a + along * end, 0,
                            [&] (const EdgeTree::Edge& edge)
                            {
                                if (const auto distance = findCrossing (a, along, edge);
                                    distance && *distance >= start && *distance < end)
                                    crossings.push_back (*distance);
                            });

        std::sort (crossings.begin(), crossings.end());

        if (! std::all_of (crossings.begin(), crossings.end(), isOnSheetUpTo))
            return false;
    }

    return isOnSheetUpTo (length);
}

size_t SheetArea::findPart (const Polygons& piece) const
{
    for (size_t i = 1; i < parts.size(); ++i)
        if (isOn (parts[i], piece.front().front()))
            return i;

    return 0;
}
