#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** Lengths are pixels. */
struct MosaicSettings
{
    enum class Tiling
    {
        squares,
        hexagons,
        octagons,
        triangles
    };

    float tileSize = 15; // at least 4
    float bevelWidth = 4, groutWidth = 1;
    float regularity = 0.65f;  // at 1 the corners stay on the lattice
    bool splitTiles = true;    // along strong edges
    float lightAngle = 135;    // degrees
    float shadeDensity = 0.2f; // the share of cells whose brightness varies
    bool supersample = true;
    bool averageColour = true; // otherwise the picture's own pixels get the bevel
    Tiling tiling = Tiling::hexagons;
    bool bevelJitter = false;
    bool blackTiles = true;
};

/** Cuts the picture into tiles whose corners move onto its edges, and paints each with its mean colour; the picture
   shows through the gaps. No two runs draw the same random numbers.
    @param mask    may be null; becomes 255 on the tiles and 0 elsewhere
    @param output  may be null; gets the tiles, with their bevels, in place of the picture */
void renderMosaicTiles (SxImageRgbaBytes& image, SxImageAlphaByte* mask, const MosaicSettings& settings,
                        SxImageRgbaBytes* output = nullptr);

/** Flat squares. */
void renderMosaicTiles (SxImageRgbaBytes& image, SxImageAlphaByte* mask, int tileSize, int groutWidth, float regularity,
                        bool blackTiles);
