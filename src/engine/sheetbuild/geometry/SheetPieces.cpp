#include "engine/sheetbuild/geometry/SheetPieces.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"

#include <optional>

namespace
{
/** The library lets an outline touch itself in a point. Taken apart there it falls into loops that do not. */
Polygons splitWhereTouching (const Polygon& polygon)
{
    auto sorted = polygon;
    const auto before = [] (PolygonPoint a, PolygonPoint b) { return a.x < b.x || (a.x == b.x && a.y < b.y); };
    std::sort (sorted.begin(), sorted.end(), before);

    if (std::adjacent_find (sorted.begin(), sorted.end()) == sorted.end())
        return { polygon };

    Polygons loops;
    Polygon open;
    std::map<PolygonPoint, size_t, decltype (before)> places (before);

    for (auto& p : polygon)
    {
        const auto place = places.find (p);

        if (place == places.end())
        {
            places[p] = open.size();
            open.push_back (p);
            continue;
        }

        const auto first = open.begin() + (std::ptrdiff_t) place->second;

        if (open.end() - first >= 3)
            loops.emplace_back (first, open.end());

        std::for_each (first + 1, open.end(), [&] (PolygonPoint inner) { places.erase (inner); });
        open.erase (first + 1, open.end());
    }

    if (open.size() >= 3)
        loops.push_back (std::move (open));

    return loops;
}

size_t findLongestEdge (const Polygon& outline)
{
    size_t longest = 0;
    double length = -1;

    for (size_t i = 0; i < outline.size(); ++i)
        if (const auto l = squaredDistanceBetween (outline[i], outline[(i + 1) % outline.size()]); l > length)
        {
            length = l;
            longest = i;
        }

    return longest;
}

/** A point so far inside the middle of an edge. */
PolygonPoint pointInside (const Polygon& outline, size_t edge, double distance)
{
    const auto a = outline[edge], b = outline[(edge + 1) % outline.size()];
    const auto aside =
        (signedArea (outline) > 0 ? distance : -distance) / jmax (std::sqrt (squaredDistanceBetween (a, b)), 1.0e-9);
    return { (a.x + b.x) / 2 - (b.y - a.y) * aside, (a.y + b.y) / 2 + (b.x - a.x) * aside };
}

/** Outer contours, asked which of them lies closest around something. */
class Contours
{
public:
    explicit Contours (Polygons outer)
        : polygons (std::move (outer))
        , trees (polygons.size())
    {
        for (auto& polygon : polygons)
        {
            areas.push_back (signedArea (polygon));
            boxes.push_back (boundsOf (polygon));
        }
    }

    /** The index of the smallest contour around another outline; the number of contours when there is none. */
    size_t findAround (const Polygon& outline)
    {
        const auto area = std::abs (signedArea (outline));
        const auto box = boundsOf (outline);
        const auto inside = pointInside (outline, findLongestEdge (outline), 1.0e-4); // nothing comes between
        auto best = polygons.size();

        for (size_t i = 0; i < polygons.size(); ++i)
            if (areas[i] > area && (best == polygons.size() || areas[i] < areas[best]) && boxes[i].contains (box))
            {
                if (trees[i] == nullptr)
                    trees[i] = std::make_unique<EdgeTree> (Polygons { polygons[i] });

                if (trees[i]->contains (inside))
                    best = i;
            }

        return best;
    }

    Polygons polygons;

private:
    std::vector<std::unique_ptr<EdgeTree>> trees;
    std::vector<double> areas;
    std::vector<PolygonBox> boxes;
};

double side (const EdgeTree::Edge& edge, PolygonPoint p)
{
    return (edge.b.x - edge.a.x) * (p.y - edge.a.y) - (edge.b.y - edge.a.y) * (p.x - edge.a.x);
}

/** Where two edges cross, or one ends on the other; corners that meet are sound. */
std::optional<PolygonPoint> collisionOf (const EdgeTree::Edge& e, const EdgeTree::Edge& f)
{
    const auto toA = side (f, e.a), toB = side (f, e.b);

    if (e.b == f.a || e.a == f.b || e.a == f.a || e.b == f.b || toA * toB > 0 || side (e, f.a) * side (e, f.b) > 0
        || ! BoxTree::Box::around (e.a, e.b).meets (BoxTree::Box::around (f.a, f.b)))
        return {};

    return toA == toB ? nearestOnEdge (e.a, f.a, f.b) : e.a + (e.b - e.a) * (toA / (toA - toB));
}

Polygon patchAlong (const EdgeTree::Edge& edge, double size)
{
    const auto along = (edge.b - edge.a) * (size / std::sqrt (squaredDistanceBetween (edge.a, edge.b)));
    const PolygonPoint aside (-along.y, along.x);
    return { edge.a - along - aside, edge.b + along - aside, edge.b + along + aside, edge.a - along + aside };
}

/** A tiny square for every place where the outlines of a piece collide, and a thin strip where two share an edge. */
Polygons patchesOverCollisions (const Polygons& piece, double size)
{
    constexpr size_t edgesInJob = 4096;
    const EdgeTree edges (piece);
    std::vector<Polygons> patches (edges.size() / edgesInJob + 1);

    const auto findPatches = [&] (size_t job)
    {
        const auto compare = [&] (const EdgeTree::Edge& edge, const EdgeTree::Edges& neighbours)
        {
            for (auto* other : neighbours)
                if (edge.a == other->b && edge.b == other->a && edge.a != edge.b)
                    patches[job].push_back (patchAlong (edge, size));
                else if (const auto p = collisionOf (edge, *other))
                    patches[job].push_back ({ { p->x - size, p->y - size },
                                              { p->x + size, p->y - size },
                                              { p->x + size, p->y + size },
                                              { p->x - size, p->y + size } });
        };

        edges.visitWithNeighbours (job * edgesInJob, jmin ((job + 1) * edgesInJob, edges.size()), 0, compare);
    };

    SharedCancel::forEach (patches.size(), findPatches);
    return joinPieces (patches);
}
}

// The library can do this too, but its tree loses holes where outlines touch.
std::vector<Polygons> sortIntoPieces (const Polygons& polygons, double narrowest)
{
    constexpr size_t polygonsInJob = 16;
    std::vector<Polygons> loops (polygons.size() / polygonsInJob + 1);

    const auto findLoops = [&] (size_t job)
    {
        for (auto i = job * polygonsInJob; i < jmin ((job + 1) * polygonsInJob, polygons.size()); ++i)
            for (auto& loop : splitWhereTouching (polygons[i]))
                if (narrowest <= 0 || meanWidth (loop) >= narrowest)
                    loops[job].push_back (std::move (loop));
    };

    SharedCancel::forEach (loops.size(), findLoops);
    std::vector<std::pair<double, Polygon>> byArea;
    Polygons outer, holes;

    for (auto& loop : joinPieces (std::move (loops)))
        if (const auto area = signedArea (loop); area > 0)
            byArea.emplace_back (area, std::move (loop));
        else
            holes.push_back (std::move (loop));

    std::stable_sort (byArea.begin(), byArea.end(), [] (auto& a, auto& b) { return a.first > b.first; });
    std::vector<Polygons> pieces;

    for (auto& entry : byArea)
    {
        pieces.push_back ({ entry.second });
        outer.push_back (std::move (entry.second));
    }

    Contours contours (std::move (outer));

    for (auto& hole : holes)
        if (const auto owner = pieces.size() == 1 ? 0 : contours.findAround (hole); owner < pieces.size())
            pieces[owner].push_back (std::move (hole));

    return pieces;
}

std::vector<Polygons> splitIntoPieceTrees (const Polygons& polygons)
{
    return combineIntoPieces (ClipType::Union, polygons, {});
}

std::vector<Polygons> combineIntoPieces (ClipType type, const Polygons& subject, const Polygons& clip, double narrowest)
{
    return sortIntoPieces (clipperBoolean (type, subject, clip), narrowest);
}

Polygons joinPieces (const std::vector<Polygons>& pieces)
{
    Polygons all;

    for (auto& piece : pieces)
        all.insert (all.end(), piece.begin(), piece.end());

    return all;
}

Polygons joinPieces (std::vector<Polygons>&& pieces)
{
    Polygons all;

    for (auto& piece : pieces)
        std::move (piece.begin(), piece.end(), std::back_inserter (all));

    return all;
}

std::vector<size_t> findPieces (const std::vector<Polygons>& parts, const std::vector<Polygons>& pieces)
{
    constexpr auto farLeft = std::numeric_limits<double>::lowest();
    constexpr double aboveRounding = 0.02;
    const EdgeTree edges (joinPieces (pieces));
    std::vector<size_t> owners, found; // of the edges, of the parts

    for (size_t i = 0; i < pieces.size(); ++i)
        owners.insert (owners.end(), countPoints (pieces[i]), i);

    // Inside a piece the first outline to the left is its own.
    const auto pieceAt = [&] (PolygonPoint p)
    {
        auto nearest = std::numeric_limits<double>::max();
        auto owner = pieces.size();
        bool isInside = false;

        edges.visitNear ({ farLeft, p.y }, p, 0,
                         [&] (const EdgeTree::Edge& edge)
                         {
                             const auto distance = findCrossing (p, { -1, 0 }, edge);

                             if (! distance || *distance < 0)
                                 return;

                             isInside = ! isInside;

                             if (*distance < nearest)
                             {
                                 nearest = *distance;
                                 owner = owners[(size_t) (&edge - &edges[0])];
                             }
                         });

        return isInside ? owner : pieces.size();
    };

    for (auto& part : parts)
    {
        const auto& outline = part.front();
        found.push_back (pieceAt (pointInside (outline, findLongestEdge (outline), aboveRounding)));

        // A thin part may have no such point beside that edge.
        for (size_t i = 0; i < outline.size() && found.back() == pieces.size(); ++i)
            found.back() = pieceAt (pointInside (outline, i, aboveRounding));
    }

    return found;
}

Polygons outermostContours (const Polygons& polygons, FillRule rule)
{
    Polygons outer;

    for (auto& piece : sortIntoPieces (clipperBoolean (ClipType::Union, polygons, {}, rule), 0))
        outer.push_back (piece.front());

    Contours contours (outer);
    outer.erase (std::remove_if (outer.begin(), outer.end(),
                                 [&] (const Polygon& contour)
                                 { return contours.findAround (contour) < contours.polygons.size(); }),
                 outer.end());
    return outer;
}

void separateOutlines (std::vector<Polygons>& pieces, double narrowest)
{
    constexpr double crumbArea = 0.05;
    const auto count = pieces.size();

    for (size_t i = 0; i < pieces.size(); ++i)
        for (int round = 1; round <= 3; ++round)
        {
            const auto patches = patchesOverCollisions (pieces[i], 0.01 * round);

            if (patches.empty())
                break;

            auto parts = combineIntoPieces (ClipType::Union, pieces[i], patches, narrowest);

            for (size_t k = 1; k < parts.size(); ++k)
                if (netArea (parts[k]) >= crumbArea)
                    pieces.push_back (std::move (parts[k]));

            pieces[i] = parts.empty() ? Polygons() : std::move (parts.front());
        }

    pieces.erase (std::remove_if (pieces.begin(), pieces.end(), [] (auto& piece) { return piece.empty(); }),
                  pieces.end());

    if (pieces.size() > count)
        std::stable_sort (pieces.begin(), pieces.end(),
                          [] (auto& a, auto& b) { return signedArea (a.front()) > signedArea (b.front()); });
}
