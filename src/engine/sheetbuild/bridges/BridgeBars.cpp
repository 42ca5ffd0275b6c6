#include "engine/sheetbuild/bridges/BridgeBars.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

namespace
{
constexpr float shortestBar = 0.0001f;
constexpr float endOverlap = 0.01f;

PolygonPoint along (PolygonPoint p, PolygonPoint direction, double distance)
{
    return { p.x + direction.x * distance, p.y + direction.y * distance };
}

/** One bar with its own axes: t runs along it, m across it. */
class BarShaper
{
public:
    BarShaper (const BridgeSegment& segmentToShape, double widthMM, float length, const Polygons* areaOfSheet)
        : segment (segmentToShape)
        , sheetArea (areaOfSheet)
        , width (widthMM)
        , start (segment.start.x, segment.start.y)
        , u (((double) segment.end.x - segment.start.x) / length, ((double) segment.end.y - segment.start.y) / length)
        , n (-u.y, u.x)
        , length (length)
    {
    }

    BridgeBar shape (const PolygonClipper& sheet)
    {
        const auto straightBar = pathToPolygons (segmentBar (segment.start, segment.end, width, segment.extend));
        const auto reach = 2 * width;

        localSheet =
            sheet.clip (jmin (segment.start.x, segment.end.x) - reach, jmin (segment.start.y, segment.end.y) - reach,
                        jmax (segment.start.x, segment.end.x) + reach, jmax (segment.start.y, segment.end.y) + reach);
        localPath = polygonsToPath (localSheet);

        BridgeBar result;
        Polygons curvedBars;
        std::vector<Range<double>> straightParts;

        for (auto& gap : splitIntoPieceTrees (subtractPolygons (straightBar, localSheet)))
        {
            BridgeSpan span;

            if (! measureGap (gap, span))
                continue;

            auto curved = bend (gap, span);

            if (curved.empty())
                straightParts.push_back (extent);

            curvedBars.insert (curvedBars.end(), curved.begin(), curved.end());
            result.spans.push_back (std::move (span));
        }

        if (curvedBars.empty())
        {
            result.material = straightBar;
            return result;
        }

        const auto overlap = segment.extend ? (double) endOverlap : 0.0;

        for (auto& part : straightParts)
        {
            const auto from = jmax (part.getStart() - width, -overlap);
            const auto to = jmin (part.getEnd() + width, length + overlap);
            curvedBars.push_back (
                { at (from, -width / 2), at (to, -width / 2), at (to, width / 2), at (from, width / 2) });
        }

        result.material = unitePolygons (curvedBars);
        return result;
    }

private:
    /** What one long side of the bar touches of the gap. */
    struct Side
    {
        double from = std::numeric_limits<double>::max();
        double to = std::numeric_limits<double>::lowest();

        bool hasLength() const { return from < to; }
    };

    const BridgeSegment& segment;
    const Polygons* const sheetArea;
    const double width;
    const PolygonPoint start, u, n;
    const double length;

    Polygons localSheet;
    Path localPath;

    // Of the gap being looked at.
    Range<double> extent;
    Side sides[2];

    PolygonPoint at (double t, double m) const { return { start.x + t * u.x + m * n.x, start.y + t * u.y + m * n.y }; }

    double tOf (PolygonPoint p) const { return (p.x - start.x) * u.x + (p.y - start.y) * u.y; }
    double mOf (PolygonPoint p) const { return (p.x - start.x) * n.x + (p.y - start.y) * n.y; }

    bool hasMaterialAt (double t) const
    {
        for (auto m : { -width / 3, 0.0, width / 3 })
        {
            const auto p = at (t, m);

            if (localPath.contains ((float) p.x, (float) p.y))
                return true;
        }

        return false;
    }

    bool measureGap (const Polygons& gap, BridgeSpan& span)
    {
        constexpr double onSide = 0.005, shortestGap = 0.1;
        auto tMin = std::numeric_limits<double>::max(), tMax = std::numeric_limits<double>::lowest();
        sides[0] = sides[1] = {};

        for (auto& p : gap.front())
        {
            const auto t = tOf (p), m = mOf (p);
            tMin = jmin (tMin, t);
            tMax = jmax (tMax, t);

            if (std::abs (std::abs (m) - width / 2) <= onSide)
            {
                auto& side = sides[m > 0 ? 1 : 0];
                side.from = jmin (side.from, t);
                side.to = jmax (side.to, t);
            }
        }

        extent = { tMin, tMax };

        if (tMax - tMin < shortestGap || 0.25 * width * (tMax - tMin) > std::abs (signedArea (gap.front())))
            return false;

        span.gap = gap;
        span.widthMM = width;
        span.length = tMax - tMin;

        for (auto& side : sides)
            if (side.hasLength())
                span.length = jmin (span.length, side.to - side.from);

        // Edges that the bar meets at a slant are closer to each other than its sides are long.
        if (sides[0].hasLength() && sides[1].hasLength())
        {
            const auto middle = (jmax (sides[0].from, sides[1].from) + jmin (sides[0].to, sides[1].to)) / 2;
            Polygons edges (2);

            for (auto& p : gap.front())
                edges[tOf (p) < middle ? 0 : 1].push_back (p);

            const auto closest = closestPointsBetween ({ edges[0] }, { edges[1] });
            span.length = jmin (span.length, (double) pointDistanceF (closest.first, closest.second));
        }

        span.start = { at (tMin, 0), u, hasMaterialAt (tMin - 0.05) };
        span.end = { at (tMax, 0), u, hasMaterialAt (tMax + 0.05) };
        return true;
    }

    /** The bent bar across the gap, which the span then describes; empty when the bar stays straight here. */
    Polygons bend (const Polygons& gap, BridgeSpan& span) const
    {
        if (! (sides[0].hasLength() && sides[1].hasLength() && span.start.anchored && span.end.anchored))
            return {};

        const auto from = (sides[0].from + sides[1].from) / 2, to = (sides[0].to + sides[1].to) / 2;
        const auto middle = (from + to) / 2, free = to - from;
        double startStray = 0, endStray = 0;

        for (auto& p : gap.front())
        {
            const auto t = tOf (p), m = mOf (p);

            if (std::abs (m) > width / 2 - 0.005)
                continue;

            const auto atStart = t < middle;
            const auto e0 = atStart ? sides[0].from : sides[0].to, e1 = atStart ? sides[1].from : sides[1].to;
            auto& stray = atStart ? startStray : endStray;
            stray = jmax (stray, std::abs (t - (e0 + (e1 - e0) * (m / width + 0.5))));
        }

        const auto blend = jlimit (0.0, 1.0, (free - 2 * width) / (4 * width));
        const auto angleFor = [&] (double e0, double e1, double stray)
        {
            constexpr double steepest = 35.0 * MathConstants<double>::pi / 180.0;
            return stray > 0.15 * width ? 0.0 : jlimit (-steepest, steepest, std::atan2 (e0 - e1, width) * blend);
        };

        const auto startAngle = angleFor (sides[0].from, sides[1].from, startStray);
        const auto endAngle = angleFor (sides[0].to, sides[1].to, endStray);

        if (std::abs (startAngle) <= 0.05 && std::abs (endAngle) <= 0.05)
            return {};

        const auto turned = [this] (double angle)
        {
            const auto c = std::cos (angle), s = std::sin (angle);
            return PolygonPoint (c * u.x + s * n.x, c * u.y + s * n.y);
        };

        const auto startDirection = turned (startAngle), endDirection = turned (endAngle);
        const auto p0 = at (from, 0), p3 = at (to, 0);
        const auto centreLine = curve (p0, startDirection, p3, endDirection, free);
        const Polygons band { bandAround (centreLine) };

        Polygons crossing, strays;

        for (auto& part : splitIntoPieceTrees (subtractPolygons (band, localSheet)))
        {
            const auto crossed = std::any_of (centreLine.begin() + 2, centreLine.end() - 2,
                                              [&] (PolygonPoint p) {
                                                  return Clipper2Lib::PointInPolygon (p, part.front())
                                                         != Clipper2Lib::PointInPolygonResult::IsOutside;
                                              });

            auto& list = crossed ? crossing : strays;
            list.insert (list.end(), part.begin(), part.end());
        }

        if (crossing.empty() || leavesSheet (crossing))
            return {};

        span.gap = std::move (crossing);
        span.start = { p0, startDirection, true };
        span.end = { p3, endDirection, true };
        return strays.empty() ? band : subtractPolygons (band, strays);
    }

    bool leavesSheet (const Polygons& area) const
    {
        return sheetArea != nullptr && ! keepPolygonsWiderThan (subtractPolygons (area, *sheetArea), 0.005).empty();
    }

    /** A cubic curve that leaves p0 and reaches p3 in the given directions, with a straight lead at both ends. */
    Polygon curve (PolygonPoint p0, PolygonPoint d0, PolygonPoint p3, PolygonPoint d3, double free) const
    {
        const auto handle = jmin (4 * width, free / 3);
        const auto p1 = along (p0, d0, handle), p2 = along (p3, d3, -handle);
        const auto pieces = jlimit (12, 64, (int) std::ceil (4 * free));
        Polygon line { along (p0, d0, -width) };

        for (int i = 0; i <= pieces; ++i)
        {
            const auto t = (double) i / pieces, r = 1 - t;
            const auto a = r * r * r, b = 3 * r * r * t, c = 3 * r * t * t, d = t * t * t;
            line.emplace_back (a * p0.x + b * p1.x + c * p2.x + d * p3.x, a * p0.y + b * p1.y + c * p2.y + d * p3.y);
        }

        line.push_back (along (p3, d3, width));
        return line;
    }

    Polygon bandAround (const Polygon& line) const
    {
        Polygon left, right;

        for (size_t i = 0; i < line.size(); ++i)
        {
            const auto before = line[i > 0 ? i - 1 : 0], after = line[jmin (i + 1, line.size() - 1)];
            const auto dx = after.x - before.x, dy = after.y - before.y;
            const auto half = width / 2 / jmax (std::sqrt (dx * dx + dy * dy), 1.0e-9);
            left.emplace_back (line[i].x - dy * half, line[i].y + dx * half);
            right.emplace_back (line[i].x + dy * half, line[i].y - dx * half);
        }

        right.insert (right.end(), left.rbegin(), left.rend());
        return right;
    }
};
}

Path segmentBar (Point<float> start, Point<float> end, double width, bool extend)
{
    Path bar;
    const auto length = pointDistanceF (start, end);

    if (! (length > shortestBar))
        return bar;

    if (extend)
    {
        const auto overlap = (end - start) * (endOverlap / length);
        start -= overlap;
        end += overlap;
    }

    Path line;
    line.startNewSubPath (start);
    line.lineTo (end);
    PathStrokeType ((float) width, PathStrokeType::mitered, PathStrokeType::butt).createStrokedPath (bar, line);
    return bar;
}

std::vector<BridgeBar> shapeBridgeBars (const Polygons& sheet, const std::vector<BridgeSegment>& segments,
                                        double bridgeMM, const CancelCallback& cancelled, const Polygons* sheetArea)
{
    const PolygonClipper clipper (sheet);
    std::vector<BridgeBar> shaped (segments.size());
    SharedCancel cancel (cancelled);

    SharedCancel::forEach (segments.size(),
                           [&] (size_t i)
                           {
                               const auto& segment = segments[i];
                               const auto length = pointDistanceF (segment.start, segment.end);

                               if (length > shortestBar)
                                   shaped[i] = BarShaper (segment, segment.widthMM > 0 ? segment.widthMM : bridgeMM,
                                                          length, sheetArea)
                                                   .shape (clipper);
                           });

    return shaped;
}
