#include "engine/sheetbuild/geometry/PolygonClipper.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

namespace
{
constexpr size_t pointsInRun = 32;

void add (Polygon& polygon, PolygonPoint p)
{
    if (polygon.empty() || polygon.back().x != p.x || polygon.back().y != p.y)
        polygon.push_back (p);
}

/** Keeps what lies on the inner side of one border line. */
template <typename Inside, typename Crossing>
void cutAtBorder (Polygon& points, Polygon& scratch, Inside&& inside, Crossing&& crossing)
{
    scratch.clear();

    for (size_t i = 0; i < points.size(); ++i)
    {
        const auto a = points[i], b = points[i + 1 < points.size() ? i + 1 : 0];
        const auto aInside = inside (a);

        if (aInside)
            add (scratch, a);

        if (aInside != inside (b))
            add (scratch, crossing (a, b));
    }

    if (scratch.size() >= 2 && scratch.back().x == scratch.front().x && scratch.back().y == scratch.front().y)
        scratch.pop_back();

    points.swap (scratch);
}

PolygonPoint atX (double x, PolygonPoint a, PolygonPoint b)
{
    return { x, a.y + (b.y - a.y) * (x - a.x) / (b.x - a.x) };
}

PolygonPoint atY (double y, PolygonPoint a, PolygonPoint b)
{
    return { a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y), y };
}
}

PolygonClipper::PolygonClipper (const Polygons& polygons)
    : source (polygons)
    , box (boundsOf (polygons))
    , runs (polygons.size())
{
    boxes.reserve (polygons.size());

    for (size_t i = 0; i < polygons.size(); ++i)
    {
        for (size_t k = 0; k < polygons[i].size(); ++k)
        {
            const auto p = polygons[i][k];

            if (k % pointsInRun == 0)
                runs[i].push_back ({ p.x, p.y, p.x, p.y });
            else
                runs[i].back().add ({ p.x, p.y, p.x, p.y });
        }

        boxes.push_back (runs[i].empty() ? Box {} : runs[i].front());

        for (auto& run : runs[i])
            boxes.back().add (run);
    }
}

Polygons PolygonClipper::clip (double left, double top, double right, double bottom) const
{
    Polygons clipped;
    Polygon points, scratch;
    const Box window { left, top, right, bottom };

    for (size_t i = 0; i < source.size(); ++i)
    {
        if (boxes[i].isBeyond (window) || runs[i].empty())
            continue;

        const auto& polygon = source[i];
        points.clear();

        // Of a run that lies beyond one border line as a whole, its first and last point say all.
        for (size_t k = 0; k < runs[i].size(); ++k)
        {
            const auto first = k * pointsInRun, last = jmin (first + pointsInRun, polygon.size()) - 1;

            if (runs[i][k].isBeyond (window))
            {
                points.push_back (polygon[first]);

                if (last != first)
                    points.push_back (polygon[last]);
            }
            else
            {
                points.insert (points.end(), polygon.begin() + (std::ptrdiff_t) first,
                               polygon.begin() + (std::ptrdiff_t) last + 1);
            }
        }

        cutAtBorder (
            points, scratch, [=] (PolygonPoint p) { return p.x >= left; },
            [=] (PolygonPoint a, PolygonPoint b) { return atX (left, a, b); });
        cutAtBorder (
            points, scratch, [=] (PolygonPoint p) { return p.x <= right; },
            [=] (PolygonPoint a, PolygonPoint b) { return atX (right, a, b); });
        cutAtBorder (
            points, scratch, [=] (PolygonPoint p) { return p.y >= top; },
            [=] (PolygonPoint a, PolygonPoint b) { return atY (top, a, b); });
        cutAtBorder (
            points, scratch, [=] (PolygonPoint p) { return p.y <= bottom; },
            [=] (PolygonPoint a, PolygonPoint b) { return atY (bottom, a, b); });

        if (points.size() >= 3 && std::abs (signedArea (points)) > 1.0e-9)
            clipped.push_back (points);
    }

    return clipped;
}

Polygons PolygonClipper::clipAround (PolygonPoint centre, double halfSize) const
{
    return clip (centre.x - halfSize, centre.y - halfSize, centre.x + halfSize, centre.y + halfSize);
}

Polygons subtractNearby (const Polygons& areas, const PolygonClipper& polygons)
{
    auto parts = splitIntoPieceTrees (areas);

    SharedCancel::forEach (parts.size(),
                           [&] (size_t i)
                           {
                               auto& part = parts[i];
                               const auto box = boundsOf (part).expanded (1);
                               part = subtractPolygons (
                                   part, polygons.clip (box.getX(), box.getY(), box.getRight(), box.getBottom()));
                           });

    return joinPieces (parts);
}
