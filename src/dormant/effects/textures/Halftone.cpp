#include "dormant/effects/textures/Halftone.h"

#include "dormant/effects/support/PixelLoops.h"

#include <numeric>

namespace
{
constexpr int largestCellSide = 4096, largestSupersampling = 64;

double roundSpot (double x, double y) { return 1 - (x * x + y * y); }
double lineSpot (double, double y) { return std::abs (y); }
double cornerSpot (double x, double y) { return squared (std::abs (x) - 1) + squared (std::abs (y) - 1) - 1; }
double squareSpot (double x, double y)
{
    return std::abs (x) + std::abs (y) > 1 ? cornerSpot (x, y) : roundSpot (x, y);
}

double diamondSpot (double x, double y)
{
    const double s = std::abs (x) + std::abs (y);
    return (2 * s * s - (s <= 1 ? 0 : 4 * squared (s - 1))) * 0.25;
}

double printersDiamondSpot (double x, double y)
{
    const double s = std::abs (x) + std::abs (y);
    return s <= 0.75 ? roundSpot (x, y) : (s <= 1.23 ? 1 - (std::abs (y) * 0.76 + std::abs (x)) : cornerSpot (x, y));
}

/** The cell, repeated over the plane and turned. */
class Screen
{
public:
    Screen (const std::vector<uint8>& thresholds, int cellSide, int samplesPerPixel, int angleDegrees)
        : cell (thresholds)
        , side (cellSide)
        , supersampling (samplesPerPixel)
        , sine (std::sin ((float) degreesToRadians ((double) angleDegrees)))
        , cosine (std::cos ((float) degreesToRadians ((double) angleDegrees)))
    {
    }

    /** How much of a pixel that level lights, under tent weights. */
    uint8 coverage (int x, int y, int level) const
    {
        const double across = (double) supersampling * x, down = (double) supersampling * y;
        const int u = toInt (std::floor (sine * down + cosine * across + 0.5));
        const int v = toInt (std::floor (cosine * down - sine * across + 0.5));
        const int reach = supersampling / 2;
        int lit = 0;

        for (int j = -reach; j <= reach; ++j)
        {
            const auto* row = &cell[(size_t) (negativeAwareModulo (v + j, side) * side)];

            for (int i = -reach; i <= reach; ++i)
                if (row[negativeAwareModulo (u + i, side)] < level)
                    lit += (reach + 1 - std::abs (i)) * (reach + 1 - std::abs (j));
        }

        return (uint8) (255 * lit / squared (squared (reach + 1)));
    }

private:
    const std::vector<uint8>& cell;
    const int side, supersampling;
    const double sine, cosine;
};
}

const std::array<HalftoneSpot, 5> halftoneSpotTable { { { "Round", roundSpot, true },
                                                        { "Line", lineSpot, true },
                                                        { "Diamond", diamondSpot, false },
                                                        { "PS Square (Euclidean Dot)", squareSpot, true },
                                                        { "PS Diamond", printersDiamondSpot, true } } };

std::vector<uint8> buildSpotCell (int spotIndex, int side)
{
    const auto& spot = halftoneSpotTable[(size_t) jlimit (0, (int) halftoneSpotTable.size() - 1, spotIndex)];
    const auto coordinate = [side] (int i) { return side == 1 ? 0 : ((double) i / (side - 1) - 0.5) * 2; };
    std::vector<double> values;

    forEachPositionInOrder (PixelArea::whole (side, side), [&] (int x, int y)
                            { values.push_back (jlimit (-1.0, 1.0, spot.valueAt (coordinate (x), coordinate (y)))); });

    std::vector<size_t> order (values.size());
    std::iota (order.begin(), order.end(), 0);
    std::stable_sort (order.begin(), order.end(), [&] (size_t a, size_t b) { return values[a] < values[b]; });

    std::vector<uint8> cell (values.size());

    for (size_t rank = 0; rank < order.size(); ++rank)
        cell[order[rank]] = spot.ranked ? (uint8) (rank * 255 / order.size()) : toByte (values[order[rank]] * 254);

    return cell;
}

void applyHalftone (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float dotSize, int supersampling, int mode,
                    int spotIndex, int angleDegrees)
{
    supersampling = jlimit (1, largestSupersampling, supersampling);
    const int side =
        jlimit (1, largestCellSide, toInt (std::round (jmax (1.0f, std::abs (dotSize)) * (float) supersampling)));
    const auto cell = buildSpotCell (spotIndex, side);

    const auto screenAt = [&] (int ownAngle)
    { return Screen (cell, side, supersampling, mode == 0 ? angleDegrees : (mode == 3 ? 45 : ownAngle)); };
    const auto red = screenAt (15), green = screenAt (75), blue = screenAt (0);

    const auto screenPixel = [&] (int x, int y)
    {
        const auto p = pixelAt (source, x, y);
        pixelAt (dest, x, y) = { p.alpha, red.coverage (x, y, p.red), green.coverage (x, y, p.green),
                                 blue.coverage (x, y, p.blue) };
    };

    forEachPosition (areaOf (nullptr, source, dest), screenPixel, 8 * squared (supersampling));
}

void thresholdDither (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, const SxImageAlphaByte& thresholds)
{
    if (thresholds.getNumPixels() == 0)
        return dest.copyPixelsFrom (source);

    forEachPosition (areaOf (nullptr, source, dest),
                     [&] (int x, int y)
                     {
                         const int threshold = clampedPixel (thresholds, x, y);
                         pixelAt (dest, x, y) = mapColours ([=] (int level) { return level > threshold ? 255 : 0; },
                                                            pixelAt (source, x, y));
                     });
}
