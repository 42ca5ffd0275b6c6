#include "dormant/effects/mosaic/MosaicLattice.h"

namespace
{
MosaicLattice repeatCell (const MosaicPolygon& points, Point<float> cellSize, float columns, float rows,
                          std::vector<MosaicLattice::Tile> tiles)
{
    MosaicLattice lattice { (int) rows, (int) columns, (int) points.size(), {}, std::move (tiles) };

    forEachPositionInOrder ({ -1, -1, lattice.latticeCols, lattice.latticeRows },
                            [&] (int column, int row)
                            {
                                for (auto point : points)
                                    lattice.latticePoints.push_back (point + cellSize * Point (column, row).toFloat());
                            });

    return lattice;
}

float cellsOver (int extent, float cellSize, int spare = 1)
{
    return ((float) extent + (float) spare * cellSize - 1) / cellSize;
}
}

MosaicPolygon MosaicLattice::getPolygon (const Tile& tile, int row, int column) const
{
    MosaicPolygon polygon;

    for (auto corner : tile.corners)
    {
        const auto cell =
            (size_t) (row + 1 + corner.down) * (size_t) (latticeCols + 2) + (size_t) (column + 1 + corner.right);
        polygon.push_back (latticePoints[cell * (size_t) pointsPerCell + (size_t) corner.point]);
    }

    return polygon;
}

MosaicLattice buildSquareLattice (int width, int height, float tileSize)
{
    const float side = std::trunc (tileSize), middle = std::trunc (side / 2);
    return repeatCell ({ { middle, middle } }, { side, side }, cellsOver (width, side), cellsOver (height, side),
                       { { { { 0 }, { 0, 1, 0 }, { 0, 1, 1 }, { 0, 0, 1 } } } });
}

MosaicLattice buildHexLattice (int width, int height, float tileSize)
{
    const float half = tileSize / 2, slant = half / std::sqrt (3.0f), across = 6 * slant;

    return repeatCell ({ { slant, 0 }, { 3 * slant, 0 }, { 4 * slant, half }, { 0, half } }, { across, tileSize },
                       cellsOver (width, across, 2), cellsOver (height, tileSize),
                       { { { { 0 }, { 1 }, { 2 }, { 1, 0, 1 }, { 0, 0, 1 }, { 3 } } },
                         { { { 2 }, { 3, 1, 0 }, { 0, 1, 1 }, { 3, 1, 1 }, { 2, 0, 1 }, { 1, 0, 1 } } } });
}

MosaicLattice buildOctagonLattice (int width, int height, float tileSize)
{
    const float side = tileSize / (1 + MathConstants<float>::sqrt2), slant = MathConstants<float>::sqrt2 * side / 2,
                cell = tileSize + side;

    return repeatCell (
        { { 0, 0 },
          { side, 0 },
          { side + slant, slant },
          { side + slant, slant + side },
          { side, tileSize },
          { 0, tileSize },
          { -slant, slant + side },
          { -slant, slant } },
        { cell, cell }, cellsOver (width, cell, 2), cellsOver (height, cell),
        { { { { 0 }, { 1 }, { 2 }, { 3 }, { 4 }, { 5 }, { 6 }, { 7 } } },
          { { { 3 }, { 6, 1, 0 }, { 5, 1, 0 }, { 0, 1, 1 }, { 7, 1, 1 }, { 2, 0, 1 }, { 1, 0, 1 }, { 4 } } },
          { { { 2 }, { 7, 1, 0 }, { 6, 1, 0 }, { 3 } }, false },
          { { { 5 }, { 4 }, { 1, 0, 1 }, { 0, 0, 1 } }, false } });
}

MosaicLattice buildTriangleLattice (int width, int height, float tileSize)
{
    const float rise = std::sqrt (3.0f) / 2 * tileSize;

    return repeatCell ({ { 0, 0 }, { tileSize / 2, rise } }, { tileSize, 2 * rise }, cellsOver (width, tileSize),
                       cellsOver (height, 2 * rise),
                       { { { { 0 }, { 0, 1, 0 }, { 1 } } },
                         { { { 1 }, { 0, 1, 0 }, { 1, 1, 0 } } },
                         { { { 1 }, { 0, 1, 1 }, { 0, 0, 1 } } },
                         { { { 1 }, { 1, 1, 0 }, { 0, 1, 1 } } } });
}

void snapLatticeToEdges (MosaicLattice& lattice, const MosaicFrame& frame)
{
    const auto& strengths = frame.gradients.edgeStrength;
    const float span = (1 - toUnit (frame.settings.regularity)) * std::trunc (frame.settings.tileSize), half = span / 2;
    const auto jittered = [half] (float at) { return std::trunc (at + std::trunc (nextMosaicDraw() - half)); };
    const auto column = [&] (int x) { return jlimit (0, strengths.width - 1, x); };
    const auto row = [&] (int y) { return jlimit (0, strengths.height - 1, y); };

    for (auto& point : lattice.latticePoints)
    {
        const int left = (int) (point.x - std::trunc (half)), top = (int) (point.y - std::trunc (half));
        const PixelArea window { column (left), row (top), column (left + (int) span), row (top + (int) span) };
        auto strongest = pixelAt (strengths, window.left, window.top);

        point.x = jittered (point.x);
        point.y = jittered (point.y);

        forEachPositionInOrder (window,
                                [&] (int x, int y)
                                {
                                    if (pixelAt (strengths, x, y) > strongest)
                                    {
                                        strongest = pixelAt (strengths, x, y);
                                        point = { (float) x, (float) y };
                                    }
                                });
    }
}
