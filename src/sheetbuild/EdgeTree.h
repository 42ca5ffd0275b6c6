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

private:
    struct Edge
    {
        PolygonPoint a, b;
    };

    struct Box
    {
        double left, top, right, bottom;
    };

    std::vector<Edge> edges;
    std::vector<std::vector<Box>> levels; // levels[0] has a box for every run of edges, each further level half as many

    struct Query;
    void search (Query&, size_t level, size_t index) const;
};

/** The point of the edge from a to b that is nearest to p; a when the edge has no length. */
PolygonPoint nearestOnEdge (PolygonPoint p, PolygonPoint a, PolygonPoint b);

inline double squaredDistanceBetween (PolygonPoint a, PolygonPoint b)
{
    const auto dx = a.x - b.x, dy = a.y - b.y;
    return dx * dx + dy * dy;
}
