#pragma once

#include "sheetbuild/SheetPolygons.h"

/** The edges of a polygon list under a tree of boxes. It finds the edge nearest to a point exactly as a search through
    all edges in their order would, only faster. */
class EdgeTree
{
public:
    explicit EdgeTree (const Polygons&);

    struct Nearest
    {
        double squaredDistance = std::numeric_limits<double>::max();
        PolygonPoint point;
    };

    /** Replaces the nearest point when an edge is strictly closer; of equally close edges the first one counts. */
    bool findNearer (PolygonPoint from, Nearest&) const;

    struct Edge
    {
        PolygonPoint a, b;
    };

    /** Calls visit (edge) for every edge whose box comes as near to the box of a and b as the distance. */
    template <typename Visitor>
    void visitNear (PolygonPoint a, PolygonPoint b, double distance, Visitor&& visit) const
    {
        if (! edges.empty())
            visitNear ({ jmin (a.x, b.x) - distance, jmin (a.y, b.y) - distance, jmax (a.x, b.x) + distance,
                         jmax (a.y, b.y) + distance },
                       levels.size() - 1, 0, visit);
    }

private:
    struct Box
    {
        double left, top, right, bottom;
    };

    static constexpr size_t edgesInRun = 4;

    std::vector<Edge> edges;
    std::vector<std::vector<Box>> levels; // levels[0] has a box for every run of edges, each further level half as many

    struct Query;
    void search (Query&, size_t level, size_t index) const;

    template <typename Visitor>
    void visitNear (const Box& area, size_t level, size_t index, Visitor& visit) const
    {
        const auto& box = levels[level][index];

        if (box.left > area.right || box.right < area.left || box.top > area.bottom || box.bottom < area.top)
            return;

        if (level == 0)
        {
            for (auto i = index * edgesInRun; i < jmin ((index + 1) * edgesInRun, edges.size()); ++i)
                visit (edges[i]);

            return;
        }

        for (auto child = 2 * index; child < jmin (2 * index + 2, levels[level - 1].size()); ++child)
            visitNear (area, level - 1, child, visit);
    }
};

/** The point of the edge from a to b that is nearest to p; a when the edge has no length. */
PolygonPoint nearestOnEdge (PolygonPoint p, PolygonPoint a, PolygonPoint b);

inline double squaredDistanceBetween (PolygonPoint a, PolygonPoint b)
{
    const auto dx = a.x - b.x, dy = a.y - b.y;
    return dx * dx + dy * dy;
}
