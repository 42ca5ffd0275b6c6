#include "engine/sheetbuild/geometry/EdgeGrid.h"

#include "engine/sheetbuild/geometry/EdgeTree.h"

EdgeGrid::EdgeGrid (const Polygons& polygons, double cellSize)
    : cell (jmax (0.01, cellSize))
{
    constexpr double mostCells = 1024;
    const auto bounds = boundsOf (polygons);
    left = bounds.getX();
    top = bounds.getY();
    right = bounds.getRight();
    bottom = bounds.getBottom();

    while ((right - left) / cell > mostCells || (bottom - top) / cell > mostCells)
        cell *= 2;

    columns = (int) std::floor ((right - left) / cell) + 1;
    rows = (int) std::floor ((bottom - top) / cell) + 1;

    const auto visit = [&] (auto&& place)
    {
        for (auto& polygon : polygons)
            for (size_t i = 0; i < polygon.size(); ++i)
            {
                const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
                const auto x1 = (int) ((jmax (a.x, b.x) - left) / cell), y1 = (int) ((jmax (a.y, b.y) - top) / cell);

                for (auto y = (int) ((jmin (a.y, b.y) - top) / cell); y <= y1; ++y)
                    for (auto x = (int) ((jmin (a.x, b.x) - left) / cell); x <= x1; ++x)
                        place ((size_t) (jmin (y, rows - 1) * columns + jmin (x, columns - 1)), a, b);
            }
    };

    firstInCell.assign ((size_t) columns * (size_t) rows + 1, 0);
    visit ([&] (size_t index, PolygonPoint, PolygonPoint) { ++firstInCell[index + 1]; });

    for (size_t i = 1; i < firstInCell.size(); ++i)
        firstInCell[i] += firstInCell[i - 1];

    edges.resize (firstInCell.back());
    auto next = firstInCell;

    visit (
        [&] (size_t index, PolygonPoint a, PolygonPoint b) {
            edges[next[index]++] = { (a + b) * 0.5, std::sqrt (squaredDistanceBetween (a, b)) };
        });
}

double EdgeGrid::edgeLengthNear (PolygonPoint p, double radius) const
{
    if (p.x < left - radius || p.x > right + radius || p.y < top - radius || p.y > bottom + radius)
        return 0;

    const auto cellOf = [this] (double offset, int count)
    { return jlimit (0, count - 1, (int) std::floor (offset / cell)); };

    const auto x0 = cellOf (p.x - radius - left, columns), x1 = cellOf (p.x + radius - left, columns);
    const auto y0 = cellOf (p.y - radius - top, rows), y1 = cellOf (p.y + radius - top, rows);
    double length = 0;

    for (auto y = y0; y <= y1; ++y)
        for (auto i = firstInCell[(size_t) (y * columns + x0)]; i < firstInCell[(size_t) (y * columns + x1) + 1]; ++i)
            if (squaredDistanceBetween (edges[i].middle, p) <= radius * radius)
                length += edges[i].length;

    return length;
}
