#include "engine/sheetbuild/supports/EachPieceSupports.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/bridges/EdgeBars.h"
#include "engine/sheetbuild/geometry/Groups.h"
#include "engine/sheetbuild/geometry/PieceShape.h"

namespace
{
constexpr size_t mostCandidates = 16;

/** How far an outline reaches up and down (or left and right) in every thin slice of a piece. */
struct ExtentProfile
{
    ExtentProfile (const Polygons& piece, const PolygonBox& box, bool slicesAlongX)
        : alongX (slicesAlongX)
        , origin (alongX ? box.getX() : box.getY())
    {
        const auto extent = alongX ? box.getWidth() : box.getHeight();
        const auto count = jlimit (1, 4096, (int) std::ceil (4 * extent));
        size = jmax (1.0e-6, extent / count);
        low.assign ((size_t) count, std::numeric_limits<double>::max());
        high.assign ((size_t) count, std::numeric_limits<double>::lowest());

        for (auto& polygon : piece)
            for (size_t i = 0; i < polygon.size(); ++i)
                addEdge (polygon[i], polygon[i + 1 < polygon.size() ? i + 1 : 0]);
    }

    /** Whether a point of the outline lies on the face that looks in a direction along the slices; a gentle face keeps
        within about 45 degrees of square to it. */
    bool isOnFace (PolygonPoint p, bool positive, bool gentle) const
    {
        const auto slice = jlimit (0, (int) low.size() - 1, sliceOf (u (p)));
        const auto& edge = positive ? high : low;
        const auto behind = positive ? edge[(size_t) slice] - v (p) : v (p) - edge[(size_t) slice];

        if (behind > size + 0.3)
            return false;

        const auto before = jmax (slice - 1, 0), after = jmin (slice + 1, (int) low.size() - 1);
        return ! gentle || before == after
               || std::abs (edge[(size_t) after] - edge[(size_t) before]) <= (after - before) * 1.05 * size;
    }

private:
    const bool alongX;
    const double origin;
    double size;
    std::vector<double> low, high;

    double u (PolygonPoint p) const { return alongX ? p.x : p.y; }
    double v (PolygonPoint p) const { return alongX ? p.y : p.x; }
    int sliceOf (double at) const { return (int) ((at - origin) / size); }

    void add (int slice, double value)
    {
        if (isPositiveAndBelow (slice, (int) low.size()))
        {
            low[(size_t) slice] = jmin (low[(size_t) slice], value);
            high[(size_t) slice] = jmax (high[(size_t) slice], value);
        }
    }

    void addEdge (PolygonPoint a, PolygonPoint b)
    {
        add (sliceOf (u (a)), v (a));

        const auto from = jmin (u (a), u (b)), to = jmax (u (a), u (b));
        const auto last = jmin ((int) low.size() - 1, (int) std::floor ((to - origin) / size - 0.5));

        for (auto slice = jmax (0, (int) std::ceil ((from - origin) / size - 0.5)); slice <= last; ++slice)
        {
            if (to - from <= 1.0e-12)
            {
                add (slice, v (a));
                add (slice, v (b));
            }
            else
            {
                const auto t = (origin + (slice + 0.5) * size - u (a)) / (u (b) - u (a));
                add (slice, v (a) + t * (v (b) - v (a)));
            }
        }
    }
};

/** Points along the outline where joins may start: small pieces closely set, large ones about 400. */
Polygon samplesOf (const Polygons& piece, double width)
{
    size_t points = 0;

    for (auto& polygon : piece)
        points += polygon.size();

    const auto stride = points <= 400 ? 1 : jmax ((size_t) 1, points / 400);
    const auto spacing = jmax (0.5 * width, 0.5);
    Polygon samples;

    for (auto& polygon : piece)
        for (size_t i = 0; i < polygon.size(); i += stride)
        {
            const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
            samples.push_back (a);

            if (points > 200)
                continue;

            const auto parts = (int) jmin (64.0, std::sqrt (squaredDistanceBetween (a, b)) / spacing);

            for (int k = 1; k < parts; ++k)
                samples.push_back (a + (b - a) * ((double) k / parts));
        }

    return samples;
}

struct Piece
{
    Piece (const Polygons& polygons, double width)
        : shape (polygons)
        , samples (samplesOf (polygons, width))
        , columns (polygons, shape.bounds(), true)
        , rows (polygons, shape.bounds(), false)
    {
    }

    PieceShape shape;
    Polygon samples;
    ExtentProfile columns, rows;
};

struct JoinCandidate
{
    Point<float> start, end;
    size_t from = 0, to = 0; // pieces
    double cost = std::numeric_limits<double>::max();
    double offset = 0; // from the middle of the piece, across the direction; decides between equal costs

    bool found() const { return cost < std::numeric_limits<double>::max(); }

    bool isBetterThan (const JoinCandidate& other) const
    {
        return cost < other.cost - 1.0e-6 || (cost < other.cost + 1.0e-6 && offset < other.offset);
    }
};

/** The best candidates in order; of two that nearly coincide only the better one. */
class CandidateList
{
public:
    explicit CandidateList (double bridgeMM)
        : near ((float) bridgeMM)
    {
    }

    double bound() const
    {
        return list.size() < mostCandidates ? std::numeric_limits<double>::max() : list.back().cost;
    }

    void offer (const JoinCandidate& candidate)
    {
        const auto twin = std::find_if (list.begin(), list.end(),
                                        [&] (const JoinCandidate& other) {
                                            return pointDistanceF (other.start, candidate.start) < near
                                                   && pointDistanceF (other.end, candidate.end) < near;
                                        });

        if (twin != list.end())
        {
            if (! candidate.isBetterThan (*twin))
                return;

            list.erase (twin);
        }

        auto place = list.end();

        while (place != list.begin() && candidate.isBetterThan (*std::prev (place)))
            --place;

        list.insert (place, candidate);

        if (list.size() > mostCandidates)
            list.pop_back();
    }

    std::vector<JoinCandidate> list;

private:
    const float near;
};

/** The part of the edge a + t * e that lies within 45 degrees of a direction as seen from a point; false when none. */
bool narrowToDirection (PolygonPoint from, PolygonPoint a, PolygonPoint e, PolygonPoint d, double& t0, double& t1)
{
    const auto v = a - from;

    for (auto side : { -1.0, 1.0 })
    {
        const auto constant = v.x * d.x + v.y * d.y + side * (v.x * d.y - v.y * d.x);
        const auto slope = e.x * d.x + e.y * d.y + side * (e.x * d.y - e.y * d.x);

        if (std::abs (slope) < 1.0e-12)
        {
            if (constant < 0)
                return false;
        }
        else if (slope > 0)
            t0 = jmax (t0, -constant / slope);
        else
            t1 = jmin (t1, -constant / slope);
    }

    return t0 <= t1;
}

class EachPiecePlanner
{
public:
    EachPiecePlanner (const std::vector<Polygons>& polygons, const EachPiecePattern& patternToUse, double bridgeWidthMM,
                      const CancelCallback& cancelled)
        : pattern (patternToUse)
        , width (bridgeWidthMM)
        , cancel (cancelled)
        , pieces (polygons.size())
        , groups (polygons.size())
    {
        SharedCancel::forEach (pieces.size(),
                               [&] (size_t i) { pieces[i] = std::make_unique<Piece> (polygons[i], width); });
    }

    SupportJoins plan()
    {
        std::vector<std::vector<JoinCandidate>> found (pieces.size());

        SharedCancel::forEach (pieces.size(),
                               [&] (size_t i)
                               {
                                   if (i > 0)
                                       found[i] = joinsFor ({ i }, pattern);
                               });

        for (auto& candidates : found)
            for (auto& candidate : candidates)
                addSupportJoin (candidate);

        for (size_t round = 1; round < pieces.size(); ++round)
        {
            size_t loose = 1;

            while (loose < pieces.size() && groups.find (loose) == groups.find (0))
                ++loose;

            if (loose == pieces.size())
                break;

            std::vector<size_t> group;

            for (size_t i = 1; i < pieces.size(); ++i)
                if (groups.find (i) == groups.find (loose))
                    group.push_back (i);

            const auto candidates = joinsFor (group, { pattern.horizontal, false, false });

            if (candidates.empty())
                break;

            addSupportJoin (candidates.front());
        }

        return joins;
    }

private:
    const EachPiecePattern pattern;
    const double width;
    SharedCancel cancel;
    std::vector<std::unique_ptr<Piece>> pieces;
    Groups groups;
    SupportJoins joins;

    /** The joins that a pattern gives to a piece or a group. */
    std::vector<JoinCandidate> joinsFor (const std::vector<size_t>& sources, const EachPiecePattern& wanted)
    {
        std::vector<JoinCandidate> chosen;

        for (auto alongX : { wanted.horizontal, ! wanted.horizontal })
        {
            const PolygonPoint direction (alongX ? 1 : 0, alongX ? 0 : 1);
            const auto back = findBestDirectedJoin (sources, direction * -1.0),
                       forth = findBestDirectedJoin (sources, direction);

            if (wanted.two)
            {
                for (auto* candidate : { &back, &forth })
                    if (candidate->found())
                        chosen.push_back (*candidate);
            }
            else if (back.found() || forth.found())
                chosen.push_back (forth.cost < back.cost ? forth : back);

            if (! chosen.empty() && ! wanted.both)
                return chosen;
        }

        if (chosen.empty())
            if (const auto any = findBestDirectedJoin (sources, { 0, 0 }); any.found())
                chosen.push_back (any);

        return chosen;
    }

    /** The best short join from some pieces to any other, within 45 degrees of a direction; (0, 0) is any direction. */
    JoinCandidate findBestDirectedJoin (const std::vector<size_t>& sources, PolygonPoint direction)
    {
        CandidateList candidates (width);

        for (auto source : sources)
        {
            const auto& piece = *pieces[source];
            const auto samples = faceOf (piece, direction);
            std::vector<std::pair<double, size_t>> targets;

            for (size_t i = 0; i < pieces.size(); ++i)
                if (std::find (sources.begin(), sources.end(), i) == sources.end())
                    targets.emplace_back (squaredGap (piece.shape.bounds(), pieces[i]->shape.bounds()), i);

            std::sort (targets.begin(), targets.end());

            for (auto& target : targets)
            {
                if (! (target.first < candidates.bound()))
                    break;

                for (size_t k = 0; k < samples.size(); ++k)
                {
                    if (k % 16 == 0)
                        cancel.check();

                    offerJoins (candidates, source, target.second, samples[k], direction);
                }
            }
        }

        return firstThatStands (candidates.list);
    }

    static Polygon faceOf (const Piece& piece, PolygonPoint direction)
    {
        if (direction.x == 0 && direction.y == 0)
            return piece.samples;

        const auto& profile = direction.x != 0 ? piece.rows : piece.columns;
        const auto positive = direction.x + direction.y > 0;
        Polygon face;

        for (auto gentle : { true, false })
        {
            std::copy_if (piece.samples.begin(), piece.samples.end(), std::back_inserter (face),
                          [&] (PolygonPoint p) { return profile.isOnFace (p, positive, gentle); });

            if (! face.empty())
                break;
        }

        return face;
    }

    void offerJoins (CandidateList& candidates, size_t from, size_t to, PolygonPoint sample,
                     PolygonPoint direction) const
    {
        const auto directed = direction.x != 0 || direction.y != 0;
        const auto& box = pieces[from]->shape.bounds();

        pieces[to]->shape.edges.visitNearest (
            sample, [&] { return candidates.bound(); },
            [&] (const EdgeTree::Edge& edge)
            {
                const auto e = edge.b - edge.a;
                const auto squaredLength = e.x * e.x + e.y * e.y;
                double t0 = 0, t1 = 1;

                if (directed && ! narrowToDirection (sample, edge.a, e, direction, t0, t1))
                    return;

                const auto nearest =
                    squaredLength > 0 ? ((sample - edge.a).x * e.x + (sample - edge.a).y * e.y) / squaredLength : 0.0;
                const auto end = edge.a + e * jlimit (t0, t1, nearest);
                const auto v = end - sample;
                auto tangent = 0.0;

                if (directed)
                {
                    const auto ahead = v.x * direction.x + v.y * direction.y;

                    if (ahead <= 1.0e-9)
                        return;

                    tangent = std::abs (v.x * direction.y - v.y * direction.x) / ahead;
                }

                JoinCandidate candidate;
                candidate.cost = (v.x * v.x + v.y * v.y) * (1 + 0.15 * tangent) * (1 + 0.15 * tangent);

                if (! (candidate.cost < candidates.bound()))
                    return;

                candidate.start = { (float) sample.x, (float) sample.y };
                candidate.end = { (float) end.x, (float) end.y };
                candidate.from = from;
                candidate.to = to;
                candidate.offset =
                    direction.x != 0 ? std::abs (sample.y - box.getCentreY()) : std::abs (sample.x - box.getCentreX());
                candidates.offer (candidate);
            });
    }

    /** The best candidate whose bar stands on material at both ends once it is aligned; else the best of all. */
    JoinCandidate firstThatStands (const std::vector<JoinCandidate>& list) const
    {
        JoinCandidate best;

        for (auto candidate : list)
        {
            const auto& from = pieces[candidate.from]->shape;
            const auto& to = pieces[candidate.to]->shape;
            alignBarToLandings (candidate.start, candidate.end, from.clipper, to.clipper, width);

            if (barStandsOn (from, to, candidate.start, candidate.end, width))
                return candidate;

            if (! best.found())
                best = candidate;
        }

        return best;
    }

    void addSupportJoin (const JoinCandidate& c)
    {
        const auto near = (float) (1.5 * width);

        const auto isRepeat = [&] (const SupportJoin& join)
        {
            const auto matches = [&] (Point<float> a, Point<float> b) {
                return pointDistanceF ({ join.x1, join.y1 }, a) < near
                       && pointDistanceF ({ join.x2, join.y2 }, b) < near;
            };

            return ((join.piece == c.from && join.holder == c.to) || (join.piece == c.to && join.holder == c.from))
                   && (matches (c.start, c.end) || matches (c.end, c.start));
        };

        if (std::none_of (joins.begin(), joins.end(), isRepeat))
            joins.push_back ({ c.start.x, c.start.y, c.end.x, c.end.y, c.from, c.to, 1.0f });

        groups.unite (c.from, c.to);
    }
};
}

SupportJoins planEachPieceSupports (const std::vector<Polygons>& pieces, const EachPiecePattern& pattern,
                                    double bridgeMM, const CancelCallback& cancelled)
{
    if (pieces.size() < 2)
        return {};

    return EachPiecePlanner (pieces, pattern, bridgeMM, cancelled).plan();
}
