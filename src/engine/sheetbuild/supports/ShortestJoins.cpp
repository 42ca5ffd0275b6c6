#include "engine/sheetbuild/supports/ShortestJoins.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/bridges/BarGrip.h"
#include "engine/sheetbuild/supports/LandingCache.h"

namespace
{
struct LandingZone
{
    Polygons zone;  // where a bridge of full width can land
    Polygons edges; // outline edges to fall back on where the material is too thin for that
};

LandingZone findLandingZone (LandingCache& cache, size_t piece, PolygonPoint end, double width)
{
    const auto near = 2 * width + 1, far = 4 * width + 1;
    const auto left = end.x - near, top = end.y - near, right = end.x + near, bottom = end.y + near;
    const auto local = cache.piece (piece).clipper.clip (left, top, right, bottom);

    if (local.empty())
        return {};

    auto zone = erodeByStroke (local, width);

    if (! zone.empty())
        return { std::move (zone), {} };

    const auto& box = cache.bounds (piece);

    if (box.getX() >= left && box.getY() >= top && box.getRight() <= right && box.getBottom() <= bottom)
        return { local, {} };

    Polygons edges;

    for (auto& polygon : local)
        for (size_t i = 0; i < polygon.size(); ++i)
        {
            const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
            const auto onWindow =
                (a.x == b.x && (a.x == left || a.x == right)) || (a.y == b.y && (a.y == top || a.y == bottom));

            if (! onWindow)
                edges.push_back ({ a, b });
        }

    if (edges.empty())
        edges.push_back ({ end });

    zone = unitePolygons (cache.eroded (piece).clipAround (end, far));

    if (zone.empty())
        return { std::move (edges), {} };

    return { std::move (zone), std::move (edges) };
}

/** Moves the ends of a join to where a bridge can land. */
void refineJoinEnds (SupportJoin& join, LandingCache& cache, double width)
{
    if (! (width > 0))
        return;

    const auto from = findLandingZone (cache, join.piece, { join.x1, join.y1 }, width);
    const auto to = findLandingZone (cache, join.holder, { join.x2, join.y2 }, width);

    if (from.zone.empty() || to.zone.empty())
        return;

    const auto between = closestPointsBetween (from.zone, to.zone);

    if (! between.found())
        return;

    const auto take = [&join] (Point<float> first, Point<float> second)
    {
        join.x1 = first.x;
        join.y1 = first.y;
        join.x2 = second.x;
        join.y2 = second.y;
    };

    take (between.first, between.second);

    if (from.edges.empty() && to.edges.empty())
        return;

    // Bare edges hold less well: they have to save a whole bridge width of length, and to offer the bar some width.
    auto atEdges =
        closestPointsBetween (from.edges.empty() ? from.zone : from.edges, to.edges.empty() ? to.zone : to.edges);

    if (atEdges.found()
        && pointDistanceF (atEdges.first, atEdges.second) + (float) width
               < pointDistanceF (between.first, between.second))
    {
        auto& a = atEdges.first;
        auto& b = atEdges.second;

        if (extendToFirmMaterial (a, b, cache.piece (join.piece).edges, width)
            && extendToFirmMaterial (b, a, cache.piece (join.holder).edges, width))
            take (a, b);
    }
}

}

SupportJoins solveShortestJoins (const std::vector<Polygons>& pieces, size_t root, const CancelCallback& cancelled,
                                 double bridgeMM)
{
    const auto count = pieces.size();

    if (count <= root + 1)
        return {};

    struct Candidate
    {
        EdgeTree::Nearest onHolder;
        PolygonPoint onPiece;
        size_t holder = 0;
        bool connected = false;
    };

    constexpr size_t samplesPerOutline = 96;
    std::vector<Candidate> candidates (count);
    LandingCache cache (pieces, bridgeMM);
    SharedCancel cancel (cancelled);
    SupportJoins joins;
    auto current = root;

    while (joins.size() < count - root - 1)
    {
        cancel.check();
        const auto& outline = cache.piece (current).edges;

        const auto measure = [&] (size_t i)
        {
            auto& candidate = candidates[i];

            if (i <= root || candidate.connected
                || ! (squaredGap (cache.bounds (i), cache.bounds (current)) < candidate.onHolder.squaredDistance))
                return;

            for (auto& polygon : pieces[i])
            {
                cancel.check();

                for (size_t k = 0; k < polygon.size(); k += jmax ((size_t) 1, polygon.size() / samplesPerOutline))
                    if (outline.findNearer (polygon[k], candidate.onHolder))
                    {
                        candidate.onPiece = polygon[k];
                        candidate.holder = current;
                    }
            }
        };

        // All are measured against the root, but only a few neighbours against any later piece.
        if (current == root)
            SharedCancel::forEach (count, measure);
        else
            for (size_t i = 0; i < count; ++i)
                measure (i);

        auto next = count;

        for (auto i = root + 1; i < count; ++i)
            if (! candidates[i].connected
                && (next == count
                    || candidates[i].onHolder.squaredDistance < candidates[next].onHolder.squaredDistance))
                next = i;

        auto& chosen = candidates[next];
        const auto onHolder = chosen.onHolder.point;
        joins.push_back ({ (float) chosen.onPiece.x, (float) chosen.onPiece.y, (float) onHolder.x, (float) onHolder.y,
                           next, chosen.holder, 1.0f });
        chosen.connected = true;
        current = next;
    }

    // The tree is grown from the joins as found, so where their ends move to does not matter to one another.
    SharedCancel::forEach (joins.size(), [&] (size_t i) { refineJoinEnds (joins[i], cache, bridgeMM); });

    return joins;
}

void landShortJoins (SupportJoins& joins, const std::vector<Polygons>& pieces, const CancelCallback& cancelled,
                     double bridgeMM)
{
    const auto isShort = [=] (const SupportJoin& join)
    { return join.piece != join.holder && pointDistanceF (join.start(), join.end()) < bridgeMM * join.width; };

    if (std::none_of (joins.begin(), joins.end(), isShort))
        return;

    LandingCache cache (pieces, bridgeMM);
    const SharedCancel cancel (cancelled);
    std::vector<char> moved (joins.size());

    const auto land = [&] (size_t i)
    {
        auto& join = joins[i];
        const auto width = bridgeMM * join.width;
        moved[i] =
            isShort (join)
            && ! barStandsOn (cache.piece (join.piece), cache.piece (join.holder), join.start(), join.end(), width);

        if (moved[i])
            refineJoinEnds (join, cache, width);
    };

    SharedCancel::forEach (joins.size(), land);

    // Two that stood beside one corner are the same now.
    const auto middleOf = [] (const SupportJoin& join) { return (join.start() + join.end()) / 2.0f; };
    SupportJoins kept;

    for (size_t i = 0; i < joins.size(); ++i)
    {
        const auto& join = joins[i];
        const auto isTwin = [&] (const SupportJoin& other)
        {
            return std::minmax (other.piece, other.holder) == std::minmax (join.piece, join.holder)
                   && pointDistanceF (middleOf (other), middleOf (join)) < bridgeMM * join.width / 4
                   && ! isShort (other);
        };

        if (! moved[i] || std::none_of (kept.begin(), kept.end(), isTwin))
            kept.push_back (join);
    }

    joins = std::move (kept);
}
