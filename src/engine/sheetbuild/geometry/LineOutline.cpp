#include "engine/sheetbuild/geometry/LineOutline.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/Tangles.h"

namespace
{
using Position = Point<double>;

constexpr double mostDashes = 10000; // of one line; uniting them takes far longer than drawing them
constexpr double pointsForDash = 20;

double crossProduct (Position a, Position b) { return a.x * b.y - a.y * b.x; }
Position normalised (Position p) { return p / p.getDistanceFromOrigin(); }

//==============================================================================
/** Draws the outline of a line: along its left, around its end and back along its right. Corners are rounded off on the
    outside; inside them the outline may run through the line's own area, which does not show. */
class Outliner
{
public:
    Outliner (Path& pathToAddTo, const LineStyle& lineStyle, LineAccuracy& lineAccuracy)
        : path (pathToAddTo)
        , style (lineStyle)
        , accuracy (lineAccuracy)
        , half (lineStyle.width / 2)
        , roundingStep (jlimit (0.01, MathConstants<double>::halfPi,
                                2 * std::acos (jlimit (0.0, 1.0, 1 - accuracy.tolerance / half))))
    {
    }

    void add (const FlatLine& line)
    {
        if (line.points.size() == 1)
            return addPoint (line);

        points = line.points;
        addSide (line.isClosed);

        if (line.isClosed)
            finish();
        else
            addEnd();

        turnBack();
        addSide (line.isClosed);

        if (! line.isClosed)
            addEnd();

        finish();
    }

private:
    static Position leftOf (Position direction) { return { direction.y, -direction.x }; }

    /** Of the curve that begins or ends there, or else of the straight line. */
    static Position directionOf (Point<float> curve, Position line)
    {
        return normalised (curve.isOrigin() ? line : curve.toDouble());
    }

    void go (Position p)
    {
        accuracy.usePoint();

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
        const int steps = accuracy.limitSteps (angle / roundingStep);
        const auto side = leftOf (from) * half;

        for (int i = 1; i < steps; ++i)
        {
            const auto turn = angle * i / steps, cosine = std::cos (turn), sine = std::sin (turn);
            go (centre + Position (side.x * cosine - side.y * sine, side.x * sine + side.y * cosine));
        }
    }

    void turnBack()
    {
        std::reverse (points.begin(), points.end());

        for (auto& point : points)
            std::tie (point.arriving, point.leaving) = std::pair (-point.leaving, -point.arriving);
    }

    void addSide (bool isClosed)
    {
        const auto count = points.size();
        const auto segment = [&] (size_t i) { return points[(i + 1) % count].position - points[i % count].position; };
        auto before = segment (isClosed ? count - 1 : 0);

        if (! isClosed)
        {
            const auto leaving = directionOf (points[0].leaving, before);
            go (points[0].position + leftOf (leaving) * half);
            addTurnWithin (points[0], leaving, normalised (before));
        }

        for (size_t i = isClosed ? 0 : 1; i < (isClosed ? count : count - 1); ++i)
        {
            const auto after = segment (i);
            addCorner (points[i], before, after);
            before = after;
        }

        if (! isClosed)
        {
            const auto arriving = directionOf (points.back().arriving, before);
            addTurnWithin (points.back(), normalised (before), arriving);
            go (points.back().position + leftOf (arriving) * half);
        }
    }

    void addCorner (const LinePoint& corner, Position before, Position after)
    {
        const auto arriving = directionOf (corner.arriving, before), leaving = directionOf (corner.leaving, after);
        const auto room = jmin (before.getDistanceFromOrigin(), after.getDistanceFromOrigin()) / 2;
        before = normalised (before);
        after = normalised (after);

        addTurnWithin (corner, before, arriving);
        addTurn (corner.position, arriving, leaving, corner.isOnCurve || style.joints == PathStrokeType::curved,
                 isSharp (before, arriving) || isSharp (leaving, after) ? 0 : room);
        addTurnWithin (corner, leaving, after);
    }

    bool isSharp (Position before, Position after) const { return before.getDotProduct (after) < leastCosine; }

    /** Close to its end a curve can turn further than its straight lines tell. */
    void addTurnWithin (const LinePoint& end, Position before, Position after)
    {
        if (isSharp (before, after))
            addTurn (end.position, before, after, true, 0);
    }

    /** @param room  how much of both sides the outline may leave out on the inside */
    void addTurn (Position centre, Position before, Position after, bool isRound, double room)
    {
        const auto cosine = before.getDotProduct (after), sine = crossProduct (before, after);
        const auto toMitre = (leftOf (before) + leftOf (after)) * (half / jmax (1 + cosine, 1e-9));

        // The left is the inside of a turn to the left.
        if (sine < 0)
        {
            // Where both sides are long enough they meet in one point.
            const auto cutOff = half * -sine / jmax (1 + cosine, 1e-9);

            if (cutOff < room)
                return go (centre + toMitre);

            go (centre + leftOf (before) * half);
            go (centre);
            return go (centre + leftOf (after) * half);
        }

        const auto turn = std::atan2 (std::abs (sine), cosine);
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
        const auto direction = directionOf (points.back().arriving, end - points[points.size() - 2].position);

        if (style.ends == PathStrokeType::rounded)
            goRound (end, direction, MathConstants<double>::pi);

        if (style.ends == PathStrokeType::square)
        {
            go (end + (leftOf (direction) + direction) * half);
            go (end + (direction - leftOf (direction)) * half);
        }
    }

    void addPoint (const FlatLine& line)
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
            for (auto corner : { Position (-1, 1), Position (1, 1), Position (1, -1), Position (-1, -1) })
                go (centre + (line.direction * corner.x + leftOf (line.direction) * corner.y) * half);
        }

        finish();
    }

    Path& path;
    const LineStyle& style;
    LineAccuracy& accuracy;
    const double half, roundingStep;
    const double leastCosine = std::cos (roundingStep); // of a turn that needs no rounding
    std::vector<LinePoint> points;
    bool hasBegun = false;
};

/** Short pieces that cover all but the ends. Neighbours share a segment, so that every corner lies inside a piece. */
std::vector<FlatLine> cutIntoPieces (const std::vector<FlatLine>& lines)
{
    constexpr size_t segmentsInPiece = 16;
    std::vector<FlatLine> pieces;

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

std::vector<FlatLine> takeEnds (const std::vector<FlatLine>& lines)
{
    std::vector<FlatLine> ends;

    for (auto& line : lines)
        if (const auto& points = line.points; points.size() == 1)
            ends.push_back (line);
        else if (! line.isClosed)
            for (auto* segment : { &points[0], &points[points.size() - 2] })
                ends.push_back ({ { segment[0], segment[1] } });

    return ends;
}

/** Leaves the outline of the area alone, without what runs through it. False when it crosses itself too often. */
bool removeCrossings (Path& outline, const LineAccuracy& accuracy)
{
    const auto scale = accuracy.getScaleForBooleans();
    auto scaled = outline;
    scaled.applyTransform (AffineTransform::scale (scale));

    try
    {
        const auto area = untangled (scaled);

        if (area)
        {
            outline = *area;
            outline.applyTransform (AffineTransform::scale (1 / scale));
        }

        return area.has_value();
    }
    catch (const Cancelled&)
    {
        throw;
    }
    catch (const std::runtime_error&)
    {
        return true; // with absurd coordinates it stays as it is
    }
}

/** Dashes that lie one over another count more than once. */
double estimateDashes (const std::vector<FlatLine>& lines, const LineStyle& style)
{
    const auto period = std::accumulate (style.dashes.begin(), style.dashes.end(), 0.0);
    double length = 0;

    for (auto& line : lines)
        length += line.getLength();

    return length / period * (double) style.dashes.size() / 2 * jmax (1.0, style.width / period);
}
}

//==============================================================================
LineOutline::LineOutline (const Path& line, const LineStyle& style, LineAccuracy& accuracy)
{
    auto lines = flattenPath (line, accuracy);

    const auto outline = [&] (const std::vector<FlatLine>& parts, const LineStyle& partStyle)
    {
        Outliner outliner (path, partStyle, accuracy);

        for (auto& part : parts)
        {
            SharedCancel::checkCurrent();
            outliner.add (part);
        }
    };

    if (! style.dashes.empty()
        && estimateDashes (lines, style) < jmin (mostDashes, accuracy.pointsLeft / pointsForDash))
    {
        std::vector<FlatLine> dashes;

        for (auto& whole : lines)
            for (auto& dash : cutIntoDashes (whole, style.dashes, style.dashOffset))
                dashes.push_back (std::move (dash));

        std::swap (lines, dashes);
    }

    outline (lines, style);
    isInParts = ! removeCrossings (path, accuracy);

    if (isInParts)
    {
        auto withoutEnds = style;
        withoutEnds.ends = PathStrokeType::butt;
        path.clear();
        outline (cutIntoPieces (lines), withoutEnds);
        outline (takeEnds (lines), style);
    }
}
