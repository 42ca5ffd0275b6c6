#pragma once

#include "engine/sheetbuild/geometry/BoxTree.h"

#include <optional>

/** The edges of a polygon list, ready for fast questions about places on the sheet. */
class EdgeTree
{
public:
    explicit EdgeTree (const Polygons&);

    struct Edge
    {
        PolygonPoint a, b;
    };

    struct Nearest
    {
        double squaredDistance = std::numeric_limits<double>::max();
        PolygonPoint point;
    };

    /** Replaces the nearest point when an edge is strictly closer; of equally close edges the first one counts, exactly
        as in a search through all edges in their order. */
    bool findNearer (PolygonPoint from, Nearest&) const;

    size_t size() const { return edges.size(); }
    const Edge& operator[] (size_t index) const { return edges[index]; }

    bool isWithin (PolygonPoint, double distance) const;

    /** Whether the point lies inside the outlines (even-odd). */
    bool contains (PolygonPoint) const;

    /** Calls visit (edge) for every edge that may come as near to the line from a to b as the distance. */
    template <typename Visitor>
    void visitNear (PolygonPoint a, PolygonPoint b, double distance, Visitor&& visit) const
    {
        tree.visitMeeting (BoxTree::Box::around (a, b).grown (distance), [&] (size_t i) { visit (edges[i]); });
    }

    using Edges = std::vector<const Edge*>;

    /** Calls visit (edge, neighbours) for a stretch of the edges, each with all whose boxes come as near to its own as
       the distance, itself included. Much quicker than visitNear for every one of them. */
    void visitWithNeighbours (size_t first, size_t end, double distance,
                              const std::function<void (const Edge&, const Edges&)>& visit) const;

    /** Calls visit (edge) for the edges that may lie within reach, near ones first; the squared reach is asked for
       again and again. */
    template <typename Reach, typename Visitor>
    void visitNearest (PolygonPoint from, Reach&& squaredReach, Visitor&& visit) const
    {
        tree.visitNearest (from, squaredReach, [&] (size_t i) { visit (edges[i]); });
    }

private:
    std::vector<Edge> edges;
    BoxTree tree;
};

/** The point of the edge from a to b that is nearest to p; a when the edge has no length. */
inline PolygonPoint nearestOnEdge (PolygonPoint p, PolygonPoint a, PolygonPoint b)
{
    const auto ex = b.x - a.x, ey = b.y - a.y;
    const auto squaredLength = ex * ex + ey * ey;

    if (squaredLength == 0)
        return a;

    const auto t = jlimit (0.0, 1.0, ((p.x - a.x) * ex + (p.y - a.y) * ey) / squaredLength);
    return { a.x + t * ex, a.y + t * ey };
}

inline double squaredDistanceBetween (PolygonPoint a, PolygonPoint b)
{
    const auto dx = a.x - b.x, dy = a.y - b.y;
    return dx * dx + dy * dy;
}

/** How far from a place a straight line in that direction, which has the length 1, crosses an edge; negative behind the
    place, and nothing where it passes by. */
inline std::optional<double> findCrossing (PolygonPoint from, PolygonPoint direction, const EdgeTree::Edge& edge)
{
    const auto a = edge.a - from, b = edge.b - from;
    const auto sideOfA = a.x * direction.y - a.y * direction.x, sideOfB = b.x * direction.y - b.y * direction.x;

    if ((sideOfA < 0) == (sideOfB < 0))
        return {};

    const auto crossing = a + (b - a) * (sideOfA / (sideOfA - sideOfB));
    return crossing.x * direction.x + crossing.y * direction.y;
}
