#pragma once

#include "engine/sheetbuild/geometry/EdgeTree.h"

#include <optional>

/** What there is of a sheet to lay bars on: on one that was cut to a shape, a straight line from one place to another
    may lead over a bay or a hole, where a bar would hold nothing. */
class SheetArea
{
public:
    SheetArea() = default; // a plain sheet, which no such line leaves
    explicit SheetArea (const Polygons& sheetOutline);

    bool isPlain() const { return ! outline; }

    /** Whether the line stays on the sheet. It may touch the outline and run along it. */
    bool containsLine (PolygonPoint a, PolygonPoint b) const;
    bool containsLine (Point<float> a, Point<float> b) const;

    /** A cutout can leave several parts, and no bar leads from one to another. Gives the one under a piece. */
    size_t findPart (const Polygons& piece) const;

private:
    std::optional<EdgeTree> outline;
    std::vector<EdgeTree> parts;
};
