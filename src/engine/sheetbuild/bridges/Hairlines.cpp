#include "engine/sheetbuild/bridges/Hairlines.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

#include <set>

namespace
{
constexpr double narrowest = 0.11; // a hair above the limit, so that rounding does not decide
constexpr double cellSize = 4;     // a power of two: cell borders then survive the rounding of boolean operations
constexpr double cellMargin = 0.5;
constexpr double longestProbe = 2; // long edges are looked at in parts

using Cell = std::pair<int, int>;

int cellAt (double coordinate) { return (int) std::floor (coordinate / cellSize); }

/** Whether the other edge lies close by on the side where the edge from a to b has its material. */
bool faces (PolygonPoint a, PolygonPoint b, const EdgeTree::Edge& other)
{
    const auto dx = b.x - a.x, dy = b.y - a.y;
    const auto runsBack = dx * (other.b.x - other.a.x) + dy * (other.b.y - other.a.y) < 0;

    if (! runsBack || other.a == b || other.b == a
        || ! BoxTree::Box::around (a, b).grown (narrowest).meets (BoxTree::Box::around (other.a, other.b)))
        return false;

    const auto isAcross = [&] (PolygonPoint from, PolygonPoint to)
    {
        return squaredDistanceBetween (from, to) < narrowest * narrowest
               && (to.y - from.y) * dx - (to.x - from.x) * dy >= -1.0e-9;
    };

    return isAcross (a, nearestOnEdge (a, other.a, other.b)) || isAcross (b, nearestOnEdge (b, other.a, other.b))
           || isAcross (nearestOnEdge (other.a, a, b), other.a) || isAcross (nearestOnEdge (other.b, a, b), other.b);
}

void addCellsWithHairlines (std::set<Cell>& cells, const EdgeTree::Edge& edge, const EdgeTree::Edges& neighbours)
{
    const auto a = edge.a, b = edge.b;
    const auto parts = jmax (1, (int) std::ceil (std::sqrt (squaredDistanceBetween (a, b)) / longestProbe));

    for (int part = 0; part < parts; ++part)
    {
        const auto from = part == 0 ? a : a + (b - a) * ((double) part / parts);
        const auto to = part + 1 == parts ? b : a + (b - a) * ((part + 1.0) / parts);

        if (std::none_of (neighbours.begin(), neighbours.end(), [&] (auto* other) { return faces (from, to, *other); }))
            continue;

        const auto box = BoxTree::Box::around (from, to).grown (narrowest);

        for (auto x = cellAt (box.left); x <= cellAt (box.right); ++x)
            for (auto y = cellAt (box.top); y <= cellAt (box.bottom); ++y)
                cells.emplace (x, y);
    }
}

std::set<Cell> cellsWithHairlines (const Polygons& sheet)
{
    constexpr size_t edgesInJob = 1024;
    const EdgeTree edges (sheet);
    std::vector<std::set<Cell>> found (edges.size() / edgesInJob + 1);

    const auto search = [&] (size_t job)
    {
        edges.visitWithNeighbours (job * edgesInJob, jmin ((job + 1) * edgesInJob, edges.size()), narrowest,
                                   [&] (auto& edge, auto& neighbours)
                                   { addCellsWithHairlines (found[job], edge, neighbours); });
    };

    SharedCancel::forEach (found.size(), search);
    std::set<Cell> cells;

    for (auto& some : found)
        cells.merge (some);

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
