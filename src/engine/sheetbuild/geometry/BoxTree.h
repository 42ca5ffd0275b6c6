#pragma once

#include "engine/sheetbuild/geometry/SheetPolygons.h"

/** Boxes of items in their order, with larger and larger boxes around runs of neighbours: finds the few items near a
    place among many. Works best when neighbours in the order also lie side by side, as the edges of an outline do. */
class BoxTree
{
public:
    struct Box
    {
        double left, top, right, bottom;
        double weight = 1; // distances to the items count that many times

        static Box around (PolygonPoint a, PolygonPoint b)
        {
            return { jmin (a.x, b.x), jmin (a.y, b.y), jmax (a.x, b.x), jmax (a.y, b.y) };
        }

        static Box around (const Box& a, const Box& b)
        {
            return { jmin (a.left, b.left), jmin (a.top, b.top), jmax (a.right, b.right), jmax (a.bottom, b.bottom),
                     jmin (a.weight, b.weight) };
        }

        Box grown (double by) const { return { left - by, top - by, right + by, bottom + by, weight }; }

        bool meets (const Box& other) const
        {
            return left <= other.right && other.left <= right && top <= other.bottom && other.top <= bottom;
        }

        double squaredDistanceTo (PolygonPoint p) const
        {
            const auto dx = jmax (0.0, left - p.x, p.x - right), dy = jmax (0.0, top - p.y, p.y - bottom);
            return dx * dx + dy * dy;
        }
    };

    BoxTree() = default;

    template <typename BoxOfItem>
    BoxTree (size_t itemCount, BoxOfItem&& boxOfItem)
        : count (itemCount)
    {
        std::vector<Box> boxes;
        boxes.reserve (count / itemsInRun + 1);

        for (size_t i = 0; i < count; ++i)
            if (i % itemsInRun == 0)
                boxes.push_back (boxOfItem (i));
            else
                boxes.back() = Box::around (boxes.back(), boxOfItem (i));

        build (std::move (boxes));
    }

    /** Calls visit (item) for the items of all runs that meet the area. */
    template <typename Visitor>
    void visitMeeting (const Box& area, Visitor&& visit) const
    {
        if (count > 0)
            visitMeeting (area, levels.size() - 1, 0, visit);
    }

    /** Calls visit (item) for the items of all runs that may lie within reach, near ones first. The reach is a squared
        distance and asked for again and again, so that it can shrink on the way. */
    template <typename Reach, typename Visitor>
    void visitNearest (PolygonPoint from, Reach&& squaredReach, Visitor&& visit) const
    {
        if (count > 0 && lowerBound (levels.back().front(), from) <= squaredReach())
            visitNearest (from, squaredReach, levels.size() - 1, 0, visit);
    }

private:
    static constexpr size_t itemsInRun = 4;

    size_t count = 0;
    std::vector<std::vector<Box>> levels; // levels[0] has a box for every run of items, each further level half as many

    void build (std::vector<Box> runs);

    /** A hair less than the true distance, so that rounding never hides an item. */
    static double lowerBound (const Box& box, PolygonPoint p)
    {
        return box.squaredDistanceTo (p) * box.weight * box.weight * (1.0 - 1.0e-12);
    }

    template <typename Visitor>
    void visitRun (size_t run, Visitor& visit) const
    {
        for (auto i = run * itemsInRun; i < jmin ((run + 1) * itemsInRun, count); ++i)
            visit (i);
    }

    template <typename Visitor>
    void visitMeeting (const Box& area, size_t level, size_t index, Visitor& visit) const
    {
        if (! levels[level][index].meets (area))
            return;

        if (level == 0)
            return visitRun (index, visit);

        for (auto child = 2 * index; child < jmin (2 * index + 2, levels[level - 1].size()); ++child)
            visitMeeting (area, level - 1, child, visit);
    }

    template <typename Reach, typename Visitor>
    void visitNearest (PolygonPoint from, Reach& squaredReach, size_t level, size_t index, Visitor& visit) const
    {
        if (level == 0)
            return visitRun (index, visit);

        const auto& below = levels[level - 1];
        auto first = 2 * index, second = first + 1;

        if (second >= below.size())
            return visitNearest (from, squaredReach, level - 1, first, visit);

        auto firstDistance = lowerBound (below[first], from), secondDistance = lowerBound (below[second], from);

        if (secondDistance < firstDistance)
        {
            std::swap (first, second);
            std::swap (firstDistance, secondDistance);
        }

        if (firstDistance <= squaredReach())
            visitNearest (from, squaredReach, level - 1, first, visit);

        if (secondDistance <= squaredReach())
            visitNearest (from, squaredReach, level - 1, second, visit);
    }
};
