#include "engine/sheetbuild/supports/LooseTies.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/Groups.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

#include <map>

namespace
{
/** Looks from the outlines of some parts into all directions for the nearest other part. */
class Lookout
{
public:
    Lookout (const std::vector<Polygons>& allParts, double bridgeWidthMM)
        : parts (allParts)
        , bridgeMM (bridgeWidthMM)
        , outlines (joinPieces (allParts))
    {
        for (size_t i = 0; i < parts.size(); ++i)
            owners.insert (owners.end(), countPoints (parts[i]), i);

        for (int i = 0; i < numDirections; ++i)
        {
            const auto angle = MathConstants<double>::twoPi * i / numDirections;
            directions.emplace_back (std::cos (angle), std::sin (angle));
        }
    }

    /** The shortest join from the parts to one outside their group, on which a bar keeps that share of its width. */
    std::optional<SupportJoin> findJoin (const std::vector<size_t>& group, Groups& groups, const SheetArea& area,
                                         double share) const
    {
        constexpr double mostPlaces = 1000;
        std::optional<SupportJoin> best;
        double length = box.getWidth() + box.getHeight(), outline = 0;

        for (auto piece : group)
            for (auto& polygon : parts[piece])
                outline += outlineLength (polygon);

        const auto spacing = jmax (bridgeMM / 2, 0.5, outline / mostPlaces);

        const auto lookFrom = [&] (PolygonPoint from, size_t piece)
        {
            SharedCancel::checkCurrent();

            for (auto& direction : directions)
            {
                auto distance = length;
                const auto owner = findFirst (from, direction, distance);

                if (owner == parts.size() || groups.find (owner) == groups.find (piece)
                    || ! isBarGood (area, from, direction, distance, share))
                    continue;

                const auto to = from + direction * distance;
                best = { (float) from.x, (float) from.y, (float) to.x, (float) to.y, piece, owner, 1.0f };
                length = distance;
            }
        };

        for (auto piece : group)
            for (auto& polygon : parts[piece])
            {
                double next = 0; // along the edge

                for (size_t i = 0; i < polygon.size(); ++i)
                {
                    const auto a = polygon[i], b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
                    const auto edge = std::sqrt (squaredDistanceBetween (a, b));

                    for (; next < edge; next += spacing)
                        lookFrom (a + (b - a) * (next / edge), piece);

                    next -= edge;
                }
            }

        return best;
    }

private:
    static constexpr int numDirections = 72;

    const std::vector<Polygons>& parts;
    const double bridgeMM;
    const EdgeTree outlines;
    std::vector<size_t> owners; // of the edges
    std::vector<PolygonPoint> directions;
    const PolygonBox box = boundsOf (joinPieces (parts));

    /** The piece whose outline is met first, and how far away; none within the distance gives the number of parts. */
    size_t findFirst (PolygonPoint from, PolygonPoint direction, double& distance) const
    {
        constexpr double stride = 8, beyondOwnEdge = 0.02;
        auto owner = parts.size();

        const auto meet = [&] (const EdgeTree::Edge& edge)
        {
            if (const auto ahead = findCrossing (from, direction, edge);
                ahead && *ahead > beyondOwnEdge && *ahead < distance)
            {
                distance = *ahead;
                owner = owners[(size_t) (&edge - &outlines[0])];
            }
        };

        for (double start = 0; start < distance; start += stride)
            outlines.visitNear (from + direction * start, from + direction * jmin (start + stride, distance), 0, meet);

        return owner;
    }

    /** Whether both ends lie in more than a sliver, and the sheet is under that share of the bar's width. */
    bool isBarGood (const SheetArea& area, PolygonPoint from, PolygonPoint direction, double length, double share) const
    {
        constexpr double depth = 0.3, halfFirmWidth = 0.15;
        const PolygonPoint across (-direction.y, direction.x);
        const auto at = [&] (double along, double aside) { return from + direction * along + across * aside; };

        // A crumb that is no more than a sliver itself is only held by the last means.
        for (auto aside : { -halfFirmWidth, halfFirmWidth })
            if (! outlines.contains (at (length + depth, aside))
                || (share > 0 && ! outlines.contains (at (-depth, aside))))
                return false;

        for (auto aside : { 0.0, -share * bridgeMM / 2, share * bridgeMM / 2 })
            if (! area.containsLine (at (0, aside), at (length, aside)))
                return false;

        return true;
    }
};
}

SupportJoins tieLooseParts (const std::vector<Polygons>& parts, const std::vector<size_t>& pieceOfPart,
                            const SheetArea& area, double bridgeMM)
{
    SupportJoins ties;
    Groups groups (parts.size());
    std::map<size_t, size_t> firstOfPiece;
    std::vector<size_t> areaOfPart;
    const Lookout lookout (parts, bridgeMM);

    for (size_t i = 0; i < parts.size(); ++i)
    {
        groups.unite (i, firstOfPiece.emplace (pieceOfPart[i], i).first->second);
        areaOfPart.push_back (area.findPart (parts[i]));
    }

    const auto tieGroupOf = [&] (size_t first)
    {
        std::vector<size_t> group;
        bool isAlone = true;

        for (size_t i = 0; i < parts.size(); ++i)
            if (groups.find (i) == groups.find (first))
                group.push_back (i);
            else if (areaOfPart[i] == areaOfPart[first])
                isAlone = false;

        for (auto share : { 1.0, 0.5, 0.0 })
            if (const auto join = isAlone ? std::nullopt : lookout.findJoin (group, groups, area, share))
            {
                groups.unite (join->piece, join->holder);
                ties.push_back (*join);
                return true;
            }

        return false;
    };

    for (size_t i = 1; i < parts.size(); ++i)
        while (groups.find (i) != groups.find (0) && tieGroupOf (i))
        {
        }

    return ties;
}
