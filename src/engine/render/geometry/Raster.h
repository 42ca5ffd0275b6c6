#pragma once

#include "engine/render/basics/Srgb.h"
#include "engine/render/basics/Workers.h"
#include "engine/render/geometry/AlphaMask.h"

namespace KelvaneAssemblyRender
{
/** A piece as pixels: where it is, what colour it has there and, once it is prepared, how far away it is elsewhere.
    Equal pieces share one. Coordinates are pixels, with their middles at + 0.5. */
struct Raster
{
    Point<double> toPixels (const Vec3& pointMM) const
    {
        return { (pointMM.x - originX) * pixelsPerMm, (pointMM.y - originY) * pixelsPerMm };
    }

    /** From 0 to 1. */
    double coverageAt (double x, double y) const { return coverage.sample (x, y) / 255; }
    bool covers (Point<double> pixel) const { return coverage.passes (pixel.x, pixel.y); }

    int distanceAt (Point<double> pixel) const { return distance[indexOf ((int) pixel.x, (int) pixel.y)]; }

    /** Interpolated in linear light; the edge goes on outside. */
    Rgb colourAt (Point<double> pixel) const;

    double luminanceAt (int x, int y) const;

    /** The normal of the face when light parts of its picture stand higher than dark ones. */
    Vec3 reliefNormalAt (Point<double> pixel, double steepness) const;

    /** Of the nearest pixel that there is. */
    size_t indexOf (int x, int y) const
    {
        return (size_t) std::clamp (y, 0, height - 1) * (size_t) width + (size_t) std::clamp (x, 0, width - 1);
    }

    int width = 0, height = 0;
    double originX = 0, originY = 0; // of the top left corner, in millimetres
    double pixelsPerMm = 1.0;
    AlphaMask coverage; // empty for the side of a wall
    SrgbPixels colour;

    std::vector<uint8> distance; // to the nearest pixel of the piece, in pixels, at most 255
    Rgb meanColour;
    bool prepared = false;
};

/** With a margin of three pixels. A very large piece gets fewer pixels per millimetre than were asked for. */
std::shared_ptr<Raster> makePieceRaster (const Path& outline, const Path& engraving, const FillType&,
                                         double pixelsPerMm, const Workers&);

/** The long faces of a wall: its length across, its depth down. */
std::shared_ptr<Raster> makeSideRaster (const FillType&, double lengthMM, double depthMM, double pixelsPerMm,
                                        const Workers&);

/** Fills in the distances and the mean colour, unless they are there. */
void prepareRaster (Raster&, const Workers&);
}
