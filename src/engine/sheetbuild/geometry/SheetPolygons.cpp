#include "engine/sheetbuild/geometry/SheetPolygons.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"
#include "engine/sheetbuild/geometry/LargeAreas.h"
#include "engine/sheetbuild/geometry/PolygonClusters.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

namespace
{
constexpr float flatteningTolerance = 0.01f;

/** Threads cost more than they save on the small cut-outs around a bridge. */
constexpr size_t pointsWorthThreads = 2000;

Polygons combineAtOnce (ClipType type, const Polygons& subject, const Polygons& clip, FillRule rule)
{
    constexpr int decimals = 3;
    Polygons result, open;

    try
    {
        Clipper2Lib::ClipperD clipper (decimals);
        clipper.AddSubject (subject);

        if (! clip.empty())
            clipper.AddClip (clip);

        if (clipper.Execute (type, rule, result, open) && clipper.ErrorCode() == 0)
            return result;
    }
    catch (const Clipper2Lib::Clipper2Exception&)
    {
    }

    throw std::runtime_error ("Unable to combine sheet paths.");
}

/** Boxes around the cluster stand in for the polygons that wind around it, and are left out of the result again. */
Polygons combineCluster (ClipType type, const PolygonCluster& cluster, FillRule rule)
{
    std::array<Polygons, 2> lists;

    for (size_t side = 0; side < 2; ++side)
        for (auto* polygon : cluster.members[side])
            lists[side].push_back (*polygon);

    const auto boundsOfSide = [&] (size_t side)
    { return boundsOf (lists[lists[side].empty() ? 1 - side : side]).expanded (2); };
    const auto box = boundsOfSide (0).getUnion (boundsOfSide (1));

    for (size_t side = 0; side < 2; ++side)
    {
        Polygon around { { box.getX(), box.getY() },
                         { box.getRight(), box.getY() },
                         { box.getRight(), box.getBottom() },
                         { box.getX(), box.getBottom() } };

        if (cluster.windingAround[side] < 0)
            std::reverse (around.begin(), around.end());

        lists[side].insert (lists[side].end(), (size_t) std::abs (cluster.windingAround[side]), around);
    }

    auto result = combineAtOnce (type, lists[0], lists[1], rule);
    const auto isStandIn = [inside = box.reduced (1)] (const Polygon& polygon)
    { return ! inside.contains (Point<double> (polygon.front().x, polygon.front().y)); };
    result.erase (std::remove_if (result.begin(), result.end(), isStandIn), result.end());
    return result;
}

/** A hole that growing closes, or a contour that shrinking leaves nothing of. */
bool vanishesInOffset (const Polygon& polygon, double distance)
{
    const auto box = boundsOf (polygon);
    return jmin (box.getWidth(), box.getHeight()) < 2 * std::abs (distance) && signedArea (polygon) * distance < 0;
}

/** A band along all outlines, one after another; their sum reads as one area with non-zero fill. */
Polygons strokeArea (const Polygons& polygons, double width, PathStrokeType::JointStyle joint,
                     PathStrokeType::EndCapStyle cap)
{
    std::vector<Polygons> bands (polygons.size());

    const auto stroke = [&] (size_t i)
    {
        Path band;
        PathStrokeType ((float) width, joint, cap).createStrokedPath (band, polygonsToPath ({ polygons[i] }));
        bands[i] = unitePolygons (pathToPolygons (band));
    };

    if (countPoints (polygons) > pointsWorthThreads)
        SharedCancel::forEach (polygons.size(), stroke);
    else
        for (size_t i = 0; i < polygons.size(); ++i)
            stroke (i);

    return joinPieces (bands);
}
}

//==============================================================================
Polygons pathToPolygons (const Path& path)
{
    Polygons polygons;
    Polygon polygon;
    int numLines = 0;

    const auto finish = [&]
    {
        if (polygon.size() >= 3)
            polygons.push_back (polygon);

        polygon.clear();
    };

    const auto add = [&] (float x, float y)
    {
        if (std::isfinite (x) && std::isfinite (y))
            polygon.emplace_back ((double) x, (double) y);
    };

    for (PathFlatteningIterator line (path, {}, flatteningTolerance); line.next();)
    {
        if (++numLines % 65536 == 0)
            SharedCancel::checkCurrent();

        if (line.subPathIndex == 0)
        {
            finish();
            add (line.x1, line.y1);
        }

        add (line.x2, line.y2);
    }

    finish();
    return polygons;
}

Path polygonsToPath (const Polygons& polygons)
{
    Path path;
    size_t points = 0;

    for (auto& polygon : polygons)
        points += polygon.size() + 1;

    path.preallocateSpace ((int) (3 * points));

    for (auto& polygon : polygons)
    {
        if (polygon.size() < 3)
            continue;

        path.startNewSubPath ((float) polygon[0].x, (float) polygon[0].y);

        for (size_t i = 1; i < polygon.size(); ++i)
            path.lineTo ((float) polygon[i].x, (float) polygon[i].y);

        path.closeSubPath();
    }

    return path;
}

FillRule fillRuleOf (const Path& path) { return path.isUsingNonZeroWinding() ? FillRule::NonZero : FillRule::EvenOdd; }

Polygons normalisePathPolygons (const Path& path)
{
    return clipperBoolean (ClipType::Union, pathToPolygons (path), {}, fillRuleOf (path));
}

//==============================================================================
Polygons clipperBoolean (ClipType type, const Polygons& subject, const Polygons& clip, FillRule rule)
{
    SharedCancel::checkCurrent();

    if (type != ClipType::Union && (subject.empty() || (type == ClipType::Intersection && clip.empty())))
        return {};

    if (subject.size() + clip.size() < 8 || countPoints (subject) + countPoints (clip) <= 2 * pointsWorthThreads)
        return combineAtOnce (type, subject, clip, rule);

    // The library's time grows with the outlines that lie side by side, so clusters pay even on one core.
    const auto clusters = findPolygonClusters (subject, clip);
    std::vector<Polygons> results (clusters.size());
    SharedCancel::forEach (clusters.size(), [&] (size_t i) { results[i] = combineCluster (type, clusters[i], rule); });
    return joinPieces (std::move (results));
}

Polygons unitePolygons (const Polygons& a) { return clipperBoolean (ClipType::Union, a, {}); }

Polygons unitePolygons (const Polygons& a, const Polygons& b) { return clipperBoolean (ClipType::Union, a, b); }

Polygons intersectPolygons (const Polygons& a, const Polygons& b)
{
    return clipperBoolean (ClipType::Intersection, a, b);
}

Polygons subtractPolygons (const Polygons& from, const Polygons& what)
{
    return clipperBoolean (ClipType::Difference, from, what);
}

//==============================================================================
double signedArea (const Polygon& polygon)
{
    if (polygon.size() < 3)
        return 0;

    double sum = 0;
    auto previous = polygon.back();

    for (auto& point : polygon)
    {
        sum += (previous.y + point.y) * (previous.x - point.x);
        previous = point;
    }

    return sum * 0.5;
}

double netArea (const Polygons& polygons)
{
    double area = 0;

    for (auto& polygon : polygons)
        area += signedArea (polygon);

    return std::abs (area);
}

double outlineLength (const Polygon& polygon)
{
    double length = 0;

    for (size_t i = 0; i < polygon.size(); ++i)
        length += std::sqrt (squaredDistanceBetween (polygon[i], polygon[i + 1 < polygon.size() ? i + 1 : 0]));

    return length;
}

size_t countPoints (const Polygons& polygons)
{
    size_t points = 0;

    for (auto& polygon : polygons)
        points += polygon.size();

    return points;
}

static PolygonBox boundsOfRange (const Polygon* first, const Polygon* end)
{
    double left = 0, top = 0, right = 0, bottom = 0;
    bool any = false;

    for (auto* polygon = first; polygon != end; ++polygon)
        for (auto& p : *polygon)
        {
            left = any ? jmin (left, p.x) : p.x;
            top = any ? jmin (top, p.y) : p.y;
            right = any ? jmax (right, p.x) : p.x;
            bottom = any ? jmax (bottom, p.y) : p.y;
            any = true;
        }

    return { left, top, right - left, bottom - top };
}

PolygonBox boundsOf (const Polygon& polygon) { return boundsOfRange (&polygon, &polygon + 1); }

PolygonBox boundsOf (const Polygons& polygons)
{
    return boundsOfRange (polygons.data(), polygons.data() + polygons.size());
}

double squaredGap (const PolygonBox& a, const PolygonBox& b)
{
    const auto dx = jmax (0.0, a.getX() - b.getRight(), b.getX() - a.getRight());
    const auto dy = jmax (0.0, a.getY() - b.getBottom(), b.getY() - a.getBottom());
    return dx * dx + dy * dy;
}

double meanWidth (const Polygon& polygon)
{
    const auto length = outlineLength (polygon);
    return length > 0 ? 2.0 * std::abs (signedArea (polygon)) / length : 0.0;
}

double meanWidth (const Polygons& polygons)
{
    double length = 0;

    for (auto& polygon : polygons)
        length += outlineLength (polygon);

    return length > 0 ? 2.0 * netArea (polygons) / length : 0.0;
}

Polygons keepPolygonsWiderThan (const Polygons& polygons, double limit)
{
    Polygons kept;

    for (auto& polygon : polygons)
        if (outlineLength (polygon) > 0 && limit <= meanWidth (polygon))
            kept.push_back (polygon);

    return kept;
}

Polygons moveOutlines (const Polygons& polygons, double distance, bool withMitres)
{
    constexpr double arcTolerance = 0.002, samePoint = 1.0e-9;
    const auto cosine = jmax (1.0 - arcTolerance / jmax (std::abs (distance), 1.0e-9), 0.0);
    const auto step = jlimit (MathConstants<double>::pi / 96, MathConstants<double>::pi / 8, 2.0 * std::acos (cosine));

    Polygons raw;
    raw.reserve (polygons.size());

    for (auto& polygon : polygons)
    {
        if (vanishesInOffset (polygon, distance))
            continue;

        Polygon points;
        points.reserve (polygon.size());

        for (auto& p : polygon)
            if (points.empty() || std::sqrt (squaredDistanceBetween (p, points.back())) > samePoint)
                points.push_back (p);

        while (points.size() >= 2 && std::sqrt (squaredDistanceBetween (points.back(), points.front())) <= samePoint)
            points.pop_back();

        if (points.size() < 3)
            continue;

        Polygon moved;
        moved.reserve (points.size() * 3);

        const auto direction = [] (PolygonPoint from, PolygonPoint to)
        {
            const auto length = std::sqrt (squaredDistanceBetween (from, to));
            return PolygonPoint ((to.x - from.x) / length, (to.y - from.y) / length);
        };

        auto u = direction (points.back(), points.front());

        for (size_t i = 0; i < points.size(); ++i)
        {
            const auto p = points[i];
            const auto before = points[i > 0 ? i - 1 : points.size() - 1],
                       after = points[i + 1 < points.size() ? i + 1 : 0];
            const auto v = direction (p, after);
            const auto turn = u.x * v.y - v.x * u.y, straight = u.x * v.x + u.y * v.y;
            const auto opens = turn * distance > 1.0e-12;

            // A mitre may stray no further than an arc does, and take no more than half of either edge.
            const auto mitreFits = [&]
            {
                return opens
                           ? straight >= std::cos (step)
                           : straight > 0
                                 && square (2 * distance * turn / (1 + straight))
                                        <= jmin (squaredDistanceBetween (before, p), squaredDistanceBetween (p, after));
            };

            if (withMitres && mitreFits())
            {
                moved.push_back (p + PolygonPoint (u.y + v.y, -u.x - v.x) * (distance / (1 + straight)));
            }
            else if (opens)
            {
                const auto angle = std::atan2 (turn, straight);
                const auto steps = jmax (1, (int) std::ceil (std::abs (angle) / step));

                for (int j = 0; j <= steps; ++j)
                {
                    const auto c = std::cos (j * angle / steps), s = std::sin (j * angle / steps);
                    moved.emplace_back (p.x + distance * (u.y * c + u.x * s), p.y + distance * (u.y * s - u.x * c));
                }
            }
            else
            {
                moved.emplace_back (p.x + distance * u.y, p.y - distance * u.x);
                moved.push_back (p);
                moved.emplace_back (p.x + distance * v.y, p.y - distance * v.x);
            }

            u = v;
        }

        raw.push_back (std::move (moved));
    }

    return raw;
}

Polygons offsetPolygons (const Polygons& polygons, double distance)
{
    return clipperBoolean (ClipType::Union, moveOutlines (polygons, distance), {}, FillRule::Positive);
}

Polygons outlineBand (const Polygons& polygons, double width)
{
    return strokeArea (polygons, width, PathStrokeType::beveled, PathStrokeType::butt);
}

Polygons erodePieceForLanding (const Polygons& polygons, double width)
{
    const auto simple = simplifyPolygons (polygons, 0.02);
    return combineLargeAreas (ClipType::Difference, simple, outlineBand (simple, width));
}

Polygons erodeByStroke (const Polygons& polygons, double width)
{
    const auto band = strokeArea (polygons, width, PathStrokeType::curved, PathStrokeType::rounded);
    return combineLargeAreas (ClipType::Difference, polygons, band);
}

Polygons simplifyPolygons (const Polygons& polygons, double tolerance)
{
    return Clipper2Lib::SimplifyPaths (polygons, tolerance, true);
}

//==============================================================================
void closestPolygonPoints (ClosestPoints& best, const Polygons& a, const Polygons& b, bool swapped)
{
    const EdgeTree edges (b);
    EdgeTree::Nearest nearest;
    nearest.squaredDistance = best.squaredDistance;

    for (auto& polygon : a)
        for (auto& vertex : polygon)
            if (edges.findNearer (vertex, nearest))
            {
                const Point<float> onA ((float) vertex.x, (float) vertex.y);
                const Point<float> onB ((float) nearest.point.x, (float) nearest.point.y);
                best = { nearest.squaredDistance, swapped ? onB : onA, swapped ? onA : onB };
            }
}

ClosestPoints closestPointsBetween (const Polygons& a, const Polygons& b)
{
    ClosestPoints best;
    closestPolygonPoints (best, a, b, false);
    closestPolygonPoints (best, b, a, true);
    return best;
}

float pointDistanceF (Point<float> a, Point<float> b)
{
    const auto dx = a.x - b.x, dy = a.y - b.y;
    return std::sqrt (dx * dx + dy * dy);
}
