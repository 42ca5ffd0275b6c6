#include "engine/sheetbuild/geometry/PieceShape.h"

bool barStandsOn (const PieceShape& startPiece, const PieceShape& endPiece, Point<float> start, Point<float> end,
                  double width)
{
    const auto dx = (double) end.x - start.x, dy = (double) end.y - start.y, length = std::sqrt (dx * dx + dy * dy);

    if (length < 1.0e-6)
        return false;

    const auto ux = dx / length, uy = dy / length;

    for (auto side : { -0.45 * width, 0.45 * width })
        if (! startPiece.edges.contains ({ start.x - side * uy - 0.1 * ux, start.y + side * ux - 0.1 * uy })
            || ! endPiece.edges.contains ({ end.x - side * uy + 0.1 * ux, end.y + side * ux + 0.1 * uy }))
            return false;

    return true;
}
