#include "engine/sheetbuild/bridges/Hairlines.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

#include <mutex>

namespace
{
constexpr double narrowest = 0.11; // a hair above the limit, so that rounding does not decide
constexpr double cellSize = 4;     // a power of two: cell borders then survive the rounding of boolean operations
constexpr double cellMargin = 0.5;
constexpr double longestProbe = 2; // long edges are looked at in parts

using Cell = std::pair<int, int>;

int cellAt (double coordinate) { return (int) std::floor (coordinate / cellSize); }

/** Whether another edge lies close by on the side where this edge has its material. */
bool facesAnotherEdge (const EdgeTree& edges, PolygonPoint a, PolygonPoint b)
{
    const auto dx = b.x - a.x, dy = b.y - a.y;
    bool found = false;

    edges.visitNear (a, b, narrowest,
                     [&] (const EdgeTree::Edge& other)
                     {
                         const auto runsBack = dx * (other.b.x - other.a.x) + dy * (other.b.y - other.a.y) < 0;

                         if (found || ! runsBack || other.a == b || other.b == a)
                             return;

                         const auto test = [&] (PolygonPoint from, PolygonPoint to)
                         {
                             found = found
                                     || (squaredDistanceBetween (from, to) < narrowest * narrowest
                                         && (to.y - from.y) * dx - (to.x - from.x) * dy >= -1.0e-9);
                         };

                         test (a, nearestOnEdge (a, other.a, other.b));
                         test (b, nearestOnEdge (b, other.a, other.b));
                         test (nearestOnEdge (other.a, a, b), other.a);
                         test (nearestOnEdge (other.b, a, b), other.b);
                     });

    return found;
}

std::set<Cell> cellsWithHairlines (const Polygons& sheet)
{
    constexpr size_t edgesInJob = 1024;
    const EdgeTree edges (sheet);
    std::vector<std::pair<const Polygon*, size_t>> jobs;

    for (auto& polygon : sheet)
        for (size_t first = 0; first < polygon.size(); first += edgesInJob)
            jobs.emplace_back (&polygon, first);

    std::set<Cell> cells;
    std::mutex lock;

    SharedCancel::forEach (jobs.size(),
                           [&] (size_t job)
                           {
                               const auto& polygon = *jobs[job].first;
                               const auto first = jobs[job].second;

                               for (auto i = first; i < jmin (first + edgesInJob, polygon.size()); ++i)
                               {
                                   const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
                                   const auto parts = jmax (
                                       1, (int) std::ceil (std::sqrt (squaredDistanceBetween (a, b)) / longestProbe));

                                   for (int part = 0; part < parts; ++part)
                                   {
                                       const auto from = part == 0 ? a : a + (b - a) * ((double) part / parts);
                                       const auto to = part + 1 == parts ? b : a + (b - a) * ((part + 1.0) / parts);

                                       if (! facesAnotherEdge (edges, from, to))
                                           continue;

                                       const std::lock_guard<std::mutex> guard (lock);

                                       for (auto x = cellAt (jmin (from.x, to.x) - narrowest);
                                            x <= cellAt (jmax (from.x, to.x) + narrowest); ++x)
                                           for (auto y = cellAt (jmin (from.y, to.y) - narrowest);
                                                y <= cellAt (jmax (from.y, to.y) + narrowest); ++y)
                                               cells.emplace (x, y);
                                   }
                               }
                           });

    return cells;
}

Polygons hairlinesIn (Cell cell, const PolygonClipper& sheet)
{
    const auto left = cell.first * cellSize, top = cell.second * cellSize;
    const auto right = left + cellSize, bottom = top + cellSize;
    const auto material =
        unitePolygons (sheet.clip (left - cellMargin, top - cellMargin, right + cellMargin, bottom + cellMargin));

    // What stays together when half the limit is taken off all round, grown back and a little more: all that none
    // of these parts covers is too narrow, and so is the neck where two of them meet.
    Polygons covered, necks;

    for (auto& part : splitIntoPieceTrees (offsetPolygons (material, -narrowest / 2)))
    {
        const auto grown = offsetPolygons (part, narrowest / 2 + 0.03);
        const auto neck = intersectPolygons (grown, covered);
        necks.insert (necks.end(), neck.begin(), neck.end());
        covered = unitePolygons (covered, grown);
    }

    auto thin = subtractPolygons (material, covered);
    thin.insert (thin.end(), necks.begin(), necks.end());
    thin = intersectPolygons (thin, { { { left, top }, { right, top }, { right, bottom }, { left, bottom } } });

    // Reaching over the edge of the material, so that rounding leaves nothing of the strip.
    return offsetPolygons (thin, 0.015);
}
}

Polygons findHairlines (const Polygons& sheet, const CancelCallback& cancelled)
{
    SharedCancel cancel (cancelled);
    const auto found = cellsWithHairlines (sheet);
    const std::vector<Cell> cells (found.begin(), found.end());
    const PolygonClipper clipper (sheet);
    std::vector<Polygons> hairlines (cells.size());

    SharedCancel::forEach (cells.size(), [&] (size_t i) { hairlines[i] = hairlinesIn (cells[i], clipper); });

    return joinPieces (hairlines);
}
