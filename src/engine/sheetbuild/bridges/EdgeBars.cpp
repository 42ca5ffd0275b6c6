#include "engine/sheetbuild/bridges/EdgeBars.h"

namespace
{
constexpr double same = 1.0e-6;

/** A bar's line with coordinates across it; horizontal and vertical lines keep y and x exactly. */
struct BarAxis
{
    PolygonPoint direction;

    double sideways (PolygonPoint p) const
    {
        if (direction.y == 0)
            return p.y;

        if (direction.x == 0)
            return p.x;

        return direction.x * p.y - direction.y * p.x;
    }

    PolygonPoint moved (PolygonPoint p, double to) const
    {
        if (direction.y == 0)
            return { p.x, to };

        if (direction.x == 0)
            return { to, p.y };

        const auto by = to - sideways (p);
        return { p.x - by * direction.y, p.y + by * direction.x };
    }
};

PolygonPoint doublePoint (Point<float> p) { return { (double) p.x, (double) p.y }; }

Polygons barLandingZone (const PolygonClipper& piece, Point<float> end, double width)
{
    const auto local = piece.clipAround (doublePoint (end), 2 * width + 1);

    if (local.empty())
        return {};

    auto zone = erodeByStroke (local, width);
    return zone.empty() ? local : zone;
}

/** Calls visit (t) for every place base + t * direction where an outline crosses the line. */
template <typename Visitor>
void lineCrossings (PolygonPoint direction, const Polygons& polygons, PolygonPoint base, Visitor&& visit)
{
    for (auto& polygon : polygons)
        for (size_t i = 0; i < polygon.size(); ++i)
        {
            const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
            const auto ex = b.x - a.x, ey = b.y - a.y, ax = a.x - base.x, ay = a.y - base.y;
            const auto cross = direction.x * ey - direction.y * ex;

            if (std::abs (cross) < 1.0e-12)
                continue;

            const auto s = (direction.y * ax - direction.x * ay) / cross;

            if (s >= 0 && s <= 1)
                visit ((ax * ey - ay * ex) / cross);
        }
}

struct Landing
{
    double line = 0; // the sideways coordinate
    double from = std::numeric_limits<double>::lowest();
    double to = std::numeric_limits<double>::max();

    bool hasStart() const { return from > std::numeric_limits<double>::lowest(); }
    bool hasEnd() const { return to < std::numeric_limits<double>::max(); }
};
}

void alignBarToLandings (Point<float>& start, Point<float>& end, PolygonPoint direction,
                         const PolygonClipper& startPiece, const PolygonClipper& endPiece, double width)
{
    if (! (width > 0))
        return;

    const auto startZone = barLandingZone (startPiece, start, width), endZone = barLandingZone (endPiece, end, width);
    const BarAxis axis { direction };
    const auto length = (end.x - start.x) * (float) direction.x + (end.y - start.y) * (float) direction.y;

    const auto landingAt = [&] (double line)
    {
        Landing landing { line };
        const auto base = axis.moved (doublePoint (start), line);

        lineCrossings (direction, startZone, base,
                       [&] (double t)
                       {
                           if (t >= -1.5 * width && t <= width)
                               landing.from = jmax (landing.from, t);
                       });

        lineCrossings (direction, endZone, base,
                       [&] (double t)
                       {
                           if (t >= length - width && t <= length + 1.5 * width)
                               landing.to = jmin (landing.to, t);
                       });

        return landing;
    };

    const auto ownLine = axis.sideways (doublePoint (start));
    auto landing = landingAt (ownLine);

    if (! (landing.hasStart() && landing.hasEnd()))
        for (auto* zone : { &startZone, &endZone })
        {
            const auto closest = closestPointsBetween (*zone, { { doublePoint (start), doublePoint (end) } });

            if (! closest.found())
                continue;

            const auto line = axis.sideways (doublePoint (closest.first));

            if (std::abs (line - ownLine) > 1.5 * width)
                continue;

            const auto other = landingAt (line);

            if (other.hasStart() && other.hasEnd())
            {
                landing = other;
                break;
            }
        }

    const auto base = axis.moved (doublePoint (start), landing.line);
    const auto at = [&] (double t)
    { return Point<float> ((float) (base.x + t * direction.x), (float) (base.y + t * direction.y)); };

    const auto movedEnd = axis.moved (doublePoint (end), landing.line);
    start = at (landing.hasStart() ? landing.from : 0.0);
    end = landing.hasEnd() ? at (landing.to) : Point<float> ((float) movedEnd.x, (float) movedEnd.y);
}

void alignBarToLandings (Point<float>& start, Point<float>& end, const PolygonClipper& startPiece,
                         const PolygonClipper& endPiece, double width)
{
    const auto dx = (double) end.x - start.x, dy = (double) end.y - start.y, length = std::sqrt (dx * dx + dy * dy);

    if (! (length > same))
        return;

    PolygonPoint direction (dx / length, dy / length);

    if (std::abs (direction.y) < same)
        direction = { direction.x > 0 ? 1.0 : -1.0, 0.0 };
    else if (std::abs (direction.x) < same)
        direction = { 0.0, direction.y > 0 ? 1.0 : -1.0 };

    alignBarToLandings (start, end, direction, startPiece, endPiece, width);
}

FrameCandidate findEdgeBar (const PolygonClipper& group, const PolygonClipper& frame, bool horizontal, bool positive,
                            double width)
{
    const auto sign = positive ? 1.0 : -1.0;
    const auto along = [=] (PolygonPoint p) { return horizontal ? p.x : p.y; };
    const auto across = [=] (PolygonPoint p) { return horizontal ? p.y : p.x; };
    const auto point = [=] (double a, double c) { return horizontal ? PolygonPoint (a, c) : PolygonPoint (c, a); };
    const auto centre = across ({ group.bounds().getCentreX(), group.bounds().getCentreY() });

    // The outermost point of the group on its centre line, or the nearest there is to that line.
    auto nearest = std::numeric_limits<double>::max();
    PolygonPoint start;

    for (auto& polygon : group.polygons())
    {
        for (size_t i = 0; i < polygon.size(); ++i)
        {
            const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
            const auto rise = across (b) - across (a);
            auto p = (along (b) > along (a)) == positive ? b : a;

            if (std::abs (rise) > same)
            {
                const auto t = jlimit (0.0, 1.0, (centre - across (a)) / rise);
                p = { a.x + t * (b.x - a.x), a.y + t * (b.y - a.y) };
            }

            const auto distance = std::abs (across (p) - centre);

            if (distance < nearest - same
                || (std::abs (distance - nearest) <= same && sign * (along (p) - along (start)) > 0))
            {
                nearest = distance;
                start = p;
            }
        }
    }

    FrameCandidate bar;
    const auto line = across (start);

    const auto offer = [&] (double at)
    {
        const auto distance = sign * (at - along (start));

        if (distance > same && distance < bar.length)
        {
            bar.length = distance;
            const auto p = point (at, line);
            bar.end = { (float) p.x, (float) p.y };
        }
    };

    for (auto& polygon : frame.polygons())
    {
        for (size_t i = 0; i < polygon.size(); ++i)
        {
            const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
            const auto rise = across (b) - across (a);

            if (std::abs (rise) > same)
            {
                const auto t = (line - across (a)) / rise;

                if (t >= 0 && t <= 1)
                    offer (along (a) + t * (along (b) - along (a)));
            }
            else if (std::abs (across (a) - line) <= same)
            {
                offer (along (a));
                offer (along (b));
            }
        }
    }

    bar.start = { (float) start.x, (float) start.y };

    if (bar.found())
        alignBarToLandings (bar.start, bar.end, horizontal ? PolygonPoint (sign, 0.0) : PolygonPoint (0.0, sign), group,
                            frame, width);

    return bar;
}
