#include "engine/sheetbuild/geometry/EdgeTree.h"

EdgeTree::EdgeTree (const Polygons& polygons)
{
    size_t count = 0;

    for (auto& polygon : polygons)
        count += polygon.size();

    edges.reserve (count);

    for (auto& polygon : polygons)
        for (size_t i = 0; i < polygon.size(); ++i)
            edges.push_back ({ polygon[i], polygon[i + 1 < polygon.size() ? i + 1 : 0] });

    tree = BoxTree (edges.size(), [this] (size_t i) { return BoxTree::Box::around (edges[i].a, edges[i].b); });
}

bool EdgeTree::findNearer (PolygonPoint from, Nearest& nearest) const
{
    size_t best = 0;
    bool found = false;

    tree.visitNearest (
        from, [&] { return nearest.squaredDistance; },
        [&] (size_t i)
        {
            const auto point = nearestOnEdge (from, edges[i].a, edges[i].b);
            const auto distance = squaredDistanceBetween (from, point);

            if (distance < nearest.squaredDistance || (found && distance == nearest.squaredDistance && i < best))
            {
                nearest = { distance, point };
                best = i;
                found = true;
            }
        });

    return found;
}

bool EdgeTree::isWithin (PolygonPoint p, double distance) const
{
    const auto reach = distance * distance;
    bool found = false;

    tree.visitNearest (
        p, [&] { return found ? -1.0 : reach; },
        [&] (size_t i)
        { found = found || squaredDistanceBetween (p, nearestOnEdge (p, edges[i].a, edges[i].b)) <= reach; });

    return found;
}

void EdgeTree::visitWithNeighbours (size_t first, size_t end, double distance,
                                    const std::function<void (const Edge&, const Edges&)>& visit) const
{
    constexpr size_t edgesAtOnce = 16;
    const auto boxOf = [this] (size_t i) { return BoxTree::Box::around (edges[i].a, edges[i].b); };
    std::vector<std::pair<BoxTree::Box, const Edge*>> candidates;
    Edges neighbours;

    while (first < end)
    {
        // The tree is asked once for a few edges that follow one another.
        auto last = first;
        auto area = boxOf (first);

        while (last + 1 < jmin (end, first + edgesAtOnce) && edges[last + 1].a == edges[last].b)
            area = BoxTree::Box::around (area, boxOf (++last));

        candidates.clear();
        tree.visitMeeting (area.grown (distance), [&] (size_t i) { candidates.emplace_back (boxOf (i), &edges[i]); });

        for (; first <= last; ++first)
        {
            const auto around = boxOf (first).grown (distance);
            neighbours.clear();

            for (auto& [box, edge] : candidates)
                if (box.meets (around))
                    neighbours.push_back (edge);

            visit (edges[first], neighbours);
        }
    }
}

bool EdgeTree::contains (PolygonPoint p) const
{
    constexpr auto farLeft = std::numeric_limits<double>::lowest();
    bool inside = false;

    tree.visitMeeting ({ farLeft, p.y, p.x, p.y },
                       [&] (size_t i)
                       {
                           const auto a = edges[i].a, b = edges[i].b;

                           if ((a.y <= p.y) != (b.y <= p.y) && a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y) < p.x)
                               inside = ! inside;
                       });

    return inside;
}
