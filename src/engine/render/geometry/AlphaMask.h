#pragma once

#include "engine/render/basics/Vec3.h"

namespace KelvaneAssemblyRender
{
/** No raster of a piece has more pixels on a side, however large the piece. */
constexpr int maxRasterSide = 8192;

/** How much of each pixel a shape covers, 0 to 255, row by row. */
struct AlphaMask
{
    uint8 at (int x, int y) const { return bytes[(size_t) y * (size_t) width + (size_t) x]; }

    /** Interpolated, with the pixels' middles at + 0.5 and nothing outside the mask. */
    double sample (double x, double y) const
    {
        const auto left = floorToInt (x - 0.5), top = floorToInt (y - 0.5);
        const auto across = x - 0.5 - (double) left, down = y - 0.5 - (double) top;

        if (left >= 0 && top >= 0 && left < width - 1 && top < height - 1)
        {
            const auto* p = bytes.data() + top * width + left;
            return bilinear<double> (p[0], p[1], p[width], p[width + 1], across, down);
        }

        const auto orNothing = [this] (int64 i, int64 j)
        { return i >= 0 && j >= 0 && i < width && j < height ? (double) at ((int) i, (int) j) : 0.0; };

        return bilinear (orNothing (left, top), orNothing (left + 1, top), orNothing (left, top + 1),
                         orNothing (left + 1, top + 1), across, down);
    }

    bool passes (double x, double y) const { return sample (x, y) >= 127.5; }

    int width = 0, height = 0;
    std::vector<uint8> bytes;
};

/** @param strokeWidth  in pixels; 0 fills the path */
AlphaMask rasterisePathCoverage (int width, int height, const Path&, const AffineTransform& toPixels,
                                 float strokeWidth = 0);
}
