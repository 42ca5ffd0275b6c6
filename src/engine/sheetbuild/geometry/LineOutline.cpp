#include "engine/sheetbuild/geometry/LineOutline.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/Tangles.h"

namespace
{
using Position = Point<double>;

constexpr double mostDashes = 10000; // of one line; uniting them takes far longer than drawing them
constexpr double pointsForDash = 20;
constexpr int coarseSteps = 4;

struct LinePoint
{
    Position position;
    bool isOnCurve = false; // a corner only because curves are drawn with straight lines
};

/** A run of points, none of them twice. A closed one does not repeat the first. */
struct Polyline
{
    std::vector<LinePoint> points;
    bool isClosed = false;
    Position direction { 1, 0 }; // of a line that is a mere point
};

void countPoint (LineAccuracy& accuracy)
{
    if (--accuracy.pointsLeft % 4096 == 0)
        SharedCancel::checkCurrent();
}

double crossProduct (Position a, Position b) { return a.x * b.y - a.y * b.x; }
Position normalised (Position p) { return p / jmax (p.getDistanceFromOrigin(), std::numeric_limits<double>::min()); }

//==============================================================================
/** Turns the curves of a path into straight lines. */
class Flattener
{
public:
    Flattener (const Path& path, LineAccuracy& lineAccuracy)
        : accuracy (lineAccuracy)
    {
        for (Path::Iterator e (path); e.next();)
        {
            const Position first (e.x1, e.y1), second (e.x2, e.y2), third (e.x3, e.y3);

            switch (e.elementType)
            {
                case Path::Iterator::startNewSubPath: start (first); break;
                case Path::Iterator::lineTo: add (first, false); break;
                case Path::Iterator::quadraticTo:
                    addCurve (first + (last - first) / 3.0, first + (second - first) / 3.0, second);
                    break;
                case Path::Iterator::cubicTo: addCurve (first, second, third); break;
                case Path::Iterator::closePath: close(); break;
            }
        }

        finish();
    }

    std::vector<Polyline> lines;

private:
    void start (Position p)
    {
        finish();
        line.points = { { p } };
        last = p;
    }

    /** Leaves out what is too short to have a direction. */
    void add (Position p, bool isOnCurve)
    {
        countPoint (accuracy);
        isDrawn = true;
        last = p;

        if (p.getDistanceFrom (line.points.back().position) > accuracy.tolerance)
            line.points.push_back ({ p, isOnCurve });
        else if (p != line.points.back().position)
            line.direction = normalised (p - line.points.back().position);
    }

    void addCurve (Position first, Position second, Position end)
    {
        const auto begin = last;
        const auto bend = jmax ((begin - first * 2.0 + second).getDistanceFromOrigin(),
                                (first - second * 2.0 + end).getDistanceFromOrigin());
        const int mostSteps = accuracy.pointsLeft > 0 ? 400 : coarseSteps;
        const int steps =
            (int) std::ceil (jlimit (1.0, (double) mostSteps, std::sqrt (0.75 * bend / accuracy.tolerance)));

        const auto addAt = [&] (double t)
        {
            const auto u = 1 - t;
            add (begin * (u * u * u) + first * (3 * u * u * t) + second * (3 * u * t * t) + end * (t * t * t), true);
        };

        // A short step at both ends: the length of a pointed corner hangs on the directions there.
        const auto shortStep = 1.0 / (16 * steps);
        addAt (shortStep);

        for (int i = 1; i < steps; ++i)
            addAt ((double) i / steps);

        addAt (1 - shortStep);
        add (end, false);
    }

    void close()
    {
        isDrawn = true;

        while (line.points.size() > 1
               && line.points.back().position.getDistanceFrom (line.points.front().position) <= accuracy.tolerance)
            line.points.pop_back();

        line.isClosed = line.points.size() > 1;
        last = line.points.front().position;
        finish();
    }

    void finish()
    {
        if (std::exchange (isDrawn, false))
            lines.push_back (std::move (line));

        line = {};
        line.points = { { last } };
    }

    LineAccuracy& accuracy;
    Polyline line { { {} } };
    Position last;
    bool isDrawn = false;
};

//==============================================================================
/** Cuts a line into dashes. */
std::vector<Polyline> cutIntoDashes (const Polyline& line, const LineStyle& style)
{
    std::vector<Polyline> dashes;
    const auto& lengths = style.dashes;
    const auto period = std::accumulate (lengths.begin(), lengths.end(), 0.0);
    size_t index = 0;
    auto left = std::fmod (style.dashOffset, period);
    left = left < 0 ? left + period : left;

    while (left >= lengths[index] && index + 1 < lengths.size())
        left -= lengths[index++];

    left = jmax (0.0, lengths[index] - left);

    const auto isDrawing = [&] { return index % 2 == 0; };
    const auto begin = [&] (Position p, Position direction) { dashes.push_back ({ { { p } }, false, direction }); };
    const auto& points = line.points;
    const auto numSegments = line.isClosed ? points.size() : points.size() - 1;
    const bool startsWithDash = isDrawing();

    if (startsWithDash)
        begin (points[0].position, line.direction);

    for (size_t i = 0; i < numSegments; ++i)
    {
        const auto from = points[i].position;
        const auto& to = points[(i + 1) % points.size()];
        const auto length = from.getDistanceFrom (to.position);
        const auto direction = (to.position - from) / length;
        double done = 0;

        for (; left < length - done; left = lengths[index])
        {
            done += left;
            const auto p = from + direction * done;

            if (isDrawing())
                dashes.back().points.push_back ({ p });
            else
                begin (p, direction);

            index = (index + 1) % lengths.size();
        }

        left -= length - done;

        if (isDrawing())
            dashes.back().points.push_back (to);
    }

    // Where a closed line begins, the dashes on both sides are one.
    if (line.isClosed && startsWithDash && isDrawing())
    {
        if (dashes.size() == 1)
            return { line };

        auto& first = dashes.front().points;
        auto& last = dashes.back().points;
        last.insert (last.end(), first.begin() + 1, first.end());
        std::swap (first, last);
        dashes.pop_back();
    }

    for (auto& dash : dashes)
    {
        auto& dots = dash.points;
        dots.erase (std::unique (dots.begin(), dots.end(), [] (auto& a, auto& b) { return a.position == b.position; }),
                    dots.end());
    }

    return dashes;
}

//==============================================================================
/** Draws the outline of a line: along its left, around its end and back along its right. Corners are rounded off on the
    outside; inside them the outline may run through the line's own area, which does not show. */
class Outliner
{
public:
    Outliner (const LineStyle& lineStyle, LineAccuracy& lineAccuracy)
        : style (lineStyle)
        , accuracy (lineAccuracy)
        , half (lineStyle.width / 2)
        , roundingStep (jlimit (0.01, MathConstants<double>::halfPi,
                                2 * std::acos (jlimit (0.0, 1.0, 1 - accuracy.tolerance / half))))
    {
    }

    void add (const Polyline& line)
    {
        if (line.points.size() == 1)
            return addPoint (line);

        points = line.points;
        addSide (line.isClosed);

        if (line.isClosed)
            finish();
        else
            addEnd();

        std::reverse (points.begin(), points.end());
        addSide (line.isClosed);

        if (! line.isClosed)
            addEnd();

        finish();
    }

    Path path;

private:
    static Position leftOf (Position direction) { return { direction.y, -direction.x }; }

    void go (Position p)
    {
        countPoint (accuracy);

        if (std::exchange (hasBegun, true))
            path.lineTo (p.toFloat());
        else
            path.startNewSubPath (p.toFloat());
    }

    void finish()
    {
        path.closeSubPath();
        hasBegun = false;
    }

    /** From one direction to the next, around a point. */
    void goRound (Position centre, Position from, double angle)
    {
        const int steps = accuracy.pointsLeft > 0 ? (int) std::ceil (angle / roundingStep) : coarseSteps;
        const auto side = leftOf (from) * half;

        for (int i = 1; i < steps; ++i)
        {
            const auto turn = angle * i / steps, cosine = std::cos (turn), sine = std::sin (turn);
            go (centre + Position (side.x * cosine - side.y * sine, side.x * sine + side.y * cosine));
        }
    }

    void addSide (bool isClosed)
    {
        const auto count = points.size();
        const auto segment = [&] (size_t i) { return points[(i + 1) % count].position - points[i % count].position; };
        auto before = segment (isClosed ? count - 1 : 0);

        if (! isClosed)
            go (points[0].position + leftOf (normalised (before)) * half);

        for (size_t i = isClosed ? 0 : 1; i < (isClosed ? count : count - 1); ++i)
        {
            const auto after = segment (i);
            addCorner (points[i], before, after);
            before = after;
        }

        if (! isClosed)
            go (points[count - 1].position + leftOf (normalised (before)) * half);
    }

    void addCorner (const LinePoint& corner, Position before, Position after)
    {
        const auto lengthBefore = before.getDistanceFromOrigin(), lengthAfter = after.getDistanceFromOrigin();
        before /= lengthBefore;
        after /= lengthAfter;

        const auto cosine = before.getDotProduct (after), sine = crossProduct (before, after);
        const auto centre = corner.position;
        const auto toMitre = (leftOf (before) + leftOf (after)) * (half / jmax (1 + cosine, 1e-9));

        // The left is the inside of a turn to the left.
        if (sine < 0)
        {
            // Where both sides are long enough they meet in one point.
            const auto cutOff = half * -sine / jmax (1 + cosine, 1e-9);

            if (cutOff < jmin (lengthBefore, lengthAfter) / 2)
                return go (centre + toMitre);

            go (centre + leftOf (before) * half);
            go (centre);
            return go (centre + leftOf (after) * half);
        }

        const auto turn = std::atan2 (std::abs (sine), cosine);
        const bool isRound = corner.isOnCurve || style.joints == PathStrokeType::curved;
        const bool hasMitre = ! isRound && style.joints == PathStrokeType::mitered
                              && 2 <= square (style.longestMitre) * (1 + cosine) && turn < 3.14;

        if (hasMitre || turn <= roundingStep)
            return go (centre + toMitre);

        go (centre + leftOf (before) * half);

        if (isRound)
            goRound (centre, before, turn);

        go (centre + leftOf (after) * half);
    }

    /** Around the last point, to where the way back begins. */
    void addEnd()
    {
        const auto end = points.back().position;
        const auto direction = normalised (end - points[points.size() - 2].position);

        if (style.ends == PathStrokeType::rounded)
            goRound (end, direction, MathConstants<double>::pi);

        if (style.ends == PathStrokeType::square)
        {
            go (end + (leftOf (direction) + direction) * half);
            go (end + (direction - leftOf (direction)) * half);
        }
    }

    void addPoint (const Polyline& line)
    {
        if (style.ends == PathStrokeType::butt)
            return;

        const auto centre = line.points[0].position;

        if (style.ends == PathStrokeType::rounded)
        {
            go (centre + leftOf (line.direction) * half);
            goRound (centre, line.direction, MathConstants<double>::twoPi);
        }
        else
        {
            for (auto corner : { Position (1, 1), Position (-1, 1), Position (-1, -1), Position (1, -1) })
                go (centre + (line.direction * corner.x + leftOf (line.direction) * corner.y) * half);
        }

        finish();
    }

    const LineStyle& style;
    LineAccuracy& accuracy;
    const double half, roundingStep;
    std::vector<LinePoint> points;
    bool hasBegun = false;
};

/** Short pieces that cover all but the ends. Neighbours share a segment, so that every corner lies inside a piece. */
std::vector<Polyline> cutIntoPieces (const std::vector<Polyline>& lines)
{
    constexpr size_t segmentsInPiece = 16;
    std::vector<Polyline> pieces;

    for (auto line : lines)
    {
        auto& points = line.points;

        if (line.isClosed)
            points.insert (points.end(), { points[0], points[1] });

        for (size_t first = 0; first + 1 < points.size(); first += segmentsInPiece - 1)
        {
            const auto end = jmin (first + segmentsInPiece + 1, points.size());
            pieces.push_back ({ { points.begin() + (int) first, points.begin() + (int) end } });
        }
    }

    return pieces;
}

std::vector<Polyline> takeEnds (const std::vector<Polyline>& lines)
{
    std::vector<Polyline> ends;

    for (auto& line : lines)
        if (const auto& points = line.points; points.size() == 1)
            ends.push_back (line);
        else if (! line.isClosed)
            for (auto* segment : { &points[0], &points[points.size() - 2] })
                ends.push_back ({ { segment[0], segment[1] } });

    return ends;
}

/** Dashes that lie one over another count more than once. */
double estimateDashes (const std::vector<Polyline>& lines, const LineStyle& style)
{
    const auto period = std::accumulate (style.dashes.begin(), style.dashes.end(), 0.0);
    double length = 0;

    for (auto& line : lines)
        for (size_t i = line.isClosed ? 0 : 1; i < line.points.size(); ++i)
            length +=
                line.points[i].position.getDistanceFrom (line.points[i > 0 ? i - 1 : line.points.size() - 1].position);

    return length / period * (double) style.dashes.size() / 2 * jmax (1.0, style.width / period);
}
}

//==============================================================================
Path straightenedArea (const Path& path, LineAccuracy& accuracy)
{
    Path straight;
    straight.setUsingNonZeroWinding (path.isUsingNonZeroWinding());

    for (auto& line : Flattener (path, accuracy).lines)
    {
        for (auto& point : line.points)
            if (&point == line.points.data())
                straight.startNewSubPath (point.position.toFloat());
            else
                straight.lineTo (point.position.toFloat());

        straight.closeSubPath();
    }

    return straight;
}

LineOutline::LineOutline (const Path& line, const LineStyle& style, LineAccuracy& accuracy)
{
    const auto lines = Flattener (line, accuracy).lines;

    const auto outline = [&] (const std::vector<Polyline>& parts, const LineStyle& partStyle)
    {
        Outliner outliner (partStyle, accuracy);

        for (auto& part : parts)
        {
            SharedCancel::checkCurrent();
            outliner.add (part);
        }

        path.addPath (outliner.path);
    };

    if (! style.dashes.empty()
        && estimateDashes (lines, style) < jmin (mostDashes, accuracy.pointsLeft / pointsForDash))
    {
        std::vector<Polyline> dashes;

        for (auto& whole : lines)
            for (auto& dash : cutIntoDashes (whole, style))
                dashes.push_back (std::move (dash));

        outline (dashes, style);
        isInParts = true;
        return;
    }

    outline (lines, style);

    if (isTangled (path))
    {
        auto withoutEnds = style;
        withoutEnds.ends = PathStrokeType::butt;
        path.clear();
        outline (cutIntoPieces (lines), withoutEnds);
        outline (takeEnds (lines), style);
        isInParts = true;
    }
}

std::vector<Path> splitIntoSubPaths (const Path& path)
{
    std::vector<Path> parts;

    for (Path::Iterator e (path); e.next();)
        if (e.elementType == Path::Iterator::startNewSubPath)
            parts.emplace_back().startNewSubPath (e.x1, e.y1);
        else if (e.elementType == Path::Iterator::lineTo)
            parts.back().lineTo (e.x1, e.y1);
        else
            parts.back().closeSubPath();

    return parts;
}
