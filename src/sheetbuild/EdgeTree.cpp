#include "sheetbuild/EdgeTree.h"

PolygonPoint nearestOnEdge (PolygonPoint p, PolygonPoint a, PolygonPoint b)
{
    const auto ex = b.x - a.x, ey = b.y - a.y;
    const auto squaredLength = ex * ex + ey * ey;

    if (squaredLength == 0)
        return a;

    const auto t = jlimit (0.0, 1.0, ((p.x - a.x) * ex + (p.y - a.y) * ey) / squaredLength);
    return { a.x + t * ex, a.y + t * ey };
}

EdgeTree::EdgeTree (const Polygons& polygons)
{
    size_t count = 0;

    for (auto& polygon : polygons)
        count += polygon.size();

    edges.reserve (count);

    for (auto& polygon : polygons)
        for (size_t i = 0; i < polygon.size(); ++i)
            edges.push_back ({ polygon[i], polygon[i + 1 < polygon.size() ? i + 1 : 0] });

    if (edges.empty())
        return;

    std::vector<Box> boxes;
    boxes.reserve (edges.size() / edgesInRun + 1);

    for (size_t i = 0; i < edges.size(); ++i)
    {
        const auto& e = edges[i];
        const Box box { jmin (e.a.x, e.b.x), jmin (e.a.y, e.b.y), jmax (e.a.x, e.b.x), jmax (e.a.y, e.b.y) };

        if (i % edgesInRun == 0)
            boxes.push_back (box);
        else
            boxes.back() = { jmin (boxes.back().left, box.left), jmin (boxes.back().top, box.top),
                             jmax (boxes.back().right, box.right), jmax (boxes.back().bottom, box.bottom) };
    }

    levels.push_back (std::move (boxes));

    while (levels.back().size() > 1)
    {
        const auto& below = levels.back();
        std::vector<Box> above ((below.size() + 1) / 2);

        for (size_t i = 0; i < above.size(); ++i)
        {
            const auto& a = below[2 * i];
            const auto& b = below[jmin (2 * i + 1, below.size() - 1)];
            above[i] = { jmin (a.left, b.left), jmin (a.top, b.top), jmax (a.right, b.right),
                         jmax (a.bottom, b.bottom) };
        }

        levels.push_back (std::move (above));
    }
}

struct EdgeTree::Query
{
    PolygonPoint from;
    Nearest& nearest;
    size_t edge = 0; // the first edge can never lose a tie, so 0 also stands for "none yet"
    bool found = false;

    double distanceTo (const Box& box) const
    {
        const auto dx = jmax (0.0, box.left - from.x, from.x - box.right);
        const auto dy = jmax (0.0, box.top - from.y, from.y - box.bottom);

        // A hair less than the true distance, so that rounding never hides an edge.
        return (dx * dx + dy * dy) * (1.0 - 1.0e-12);
    }
};

bool EdgeTree::findNearer (PolygonPoint from, Nearest& nearest) const
{
    if (edges.empty())
        return false;

    Query query { from, nearest };

    if (query.distanceTo (levels.back().front()) < nearest.squaredDistance)
        search (query, levels.size() - 1, 0);

    return query.found;
}

void EdgeTree::search (Query& query, size_t level, size_t index) const
{
    if (level == 0)
    {
        const auto end = jmin ((index + 1) * edgesInRun, edges.size());

        for (auto i = index * edgesInRun; i < end; ++i)
        {
            const auto point = nearestOnEdge (query.from, edges[i].a, edges[i].b);
            const auto distance = squaredDistanceBetween (query.from, point);

            if (distance < query.nearest.squaredDistance
                || (query.found && distance == query.nearest.squaredDistance && i < query.edge))
            {
                query.nearest = { distance, point };
                query.edge = i;
                query.found = true;
            }
        }

        return;
    }

    const auto& below = levels[level - 1];
    auto first = 2 * index, second = first + 1;

    if (second >= below.size())
        return search (query, level - 1, first);

    auto firstDistance = query.distanceTo (below[first]), secondDistance = query.distanceTo (below[second]);

    if (secondDistance < firstDistance)
    {
        std::swap (first, second);
        std::swap (firstDistance, secondDistance);
    }

    if (firstDistance <= query.nearest.squaredDistance)
        search (query, level - 1, first);

    if (secondDistance <= query.nearest.squaredDistance)
        search (query, level - 1, second);
}
