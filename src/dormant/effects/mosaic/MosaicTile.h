#pragma once

#include "dormant/effects/mosaic/EdgeGradientPlanes.h"
#include "dormant/effects/mosaic/Mosaic.h"
#include "dormant/effects/support/PixelLoops.h"

/** What the tiles of one run share. */
struct MosaicFrame
{
    static constexpr float gradientSigma = 1;
    static constexpr SxRgbaPixel lowColour { 0, 0, 0, 0 }, highColour { 255, 255, 255, 255 }; // of the bevels

    MosaicSettings settings;
    SxImageRgbaBytes& image;
    SxImageAlphaByte* mask = nullptr;
    SxImageRgbaBytes* output = nullptr;
    float lightX = 0, lightY = 0;
    float shrinkFactor = 1;
    EdgeGradientPlanes gradients;
    SxRgbaPixel tileColour; // stays from the last tile for one that covers no pixel
};

/** A convex outline in picture pixels. */
using MosaicPolygon = std::vector<Point<float>>;

/** The rows of a polygon, each covering the columns from left up to, but without, right. */
struct MosaicSpans
{
    /** The corners are cut to whole pixels, then multiplied by the scale. */
    explicit MosaicSpans (const MosaicPolygon& polygon, int scale = 1);

    /** Widens the spans of the rows that an edge crosses. */
    void scanPolygonEdge (Point<int> from, Point<int> to);

    /** Calls visit (x, y) for the covered pixels of a raster. */
    template <class Raster, class Visit>
    void forEachPixel (const Raster& raster, Visit&& visit) const
    {
        for (int y = jmax (0, top); y < jmin (raster.height, top + (int) rows.size()); ++y)
            for (int x = jmax (0, rows[(size_t) (y - top)].left);
                 x < jmin (raster.width, rows[(size_t) (y - top)].right); ++x)
                visit (x, y);
    }

    struct Span
    {
        int left, right;
    };

    int top = 0;
    std::vector<Span> rows;
};

/** One side of a tile, ready for shading. */
struct BevelEdge
{
    float x0, y0, normalX, normalY;
    float shade; // how much it faces the light, from -1 to 1
};

/** The next of the filter's random numbers. */
float nextMosaicDraw();

Point<float> centreOf (const MosaicPolygon& polygon);
void shrinkPolygon (MosaicPolygon& polygon, Point<float> centre, float factor);

BevelEdge makeBevelEdge (Point<int> from, Point<int> to, const MosaicFrame& frame);

/** Above 0 lightens, below 0 darkens. */
float bevelShade (const std::vector<BevelEdge>& edges, float x, float y, const MosaicSettings& settings);

/** Sets the frame's tile colour to the mean under the polygon, with the offset added to all four bytes. */
void averageTileColour (const MosaicPolygon& polygon, float brightnessOffset, MosaicFrame& frame);

/** Paints the tile colour, flat into the picture or with bevels into the output, and marks the mask. */
void fillTile (const MosaicPolygon& polygon, MosaicFrame& frame);

/** Gives the picture's own pixels the bevels. */
void shadeTileInPlace (const MosaicPolygon& polygon, float brightnessOffset, MosaicFrame& frame);
