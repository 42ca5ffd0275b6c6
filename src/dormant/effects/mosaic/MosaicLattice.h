#pragma once

#include "dormant/effects/mosaic/MosaicTile.h"

/** The corners of all tiles: the same few points for each cell of a grid, which has one cell more on every side than
    covers the picture. */
struct MosaicLattice
{
    /** A point of the cell that lies so many to the right and below. */
    struct Corner
    {
        int point, right = 0, down = 0;
    };

    struct Tile
    {
        std::vector<Corner> corners;
        bool maySplit = true;
    };

    /** Rows and columns start at -1. */
    MosaicPolygon getPolygon (const Tile& tile, int row, int column) const;

    int latticeRows = 0, latticeCols = 0, pointsPerCell = 0;
    std::vector<Point<float>> latticePoints;
    std::vector<Tile> tiles; // of each cell
};

MosaicLattice buildSquareLattice (int width, int height, float tileSize);
MosaicLattice buildHexLattice (int width, int height, float tileSize);
MosaicLattice buildOctagonLattice (int width, int height, float tileSize);
MosaicLattice buildTriangleLattice (int width, int height, float tileSize);

/** Moves each point onto the strongest edge near it, or by a jitter where there is none. */
void snapLatticeToEdges (MosaicLattice& lattice, const MosaicFrame& frame);
