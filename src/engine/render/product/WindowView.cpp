#include "engine/render/product/WindowView.h"

#include "engine/render/basics/Hashes.h"

namespace KelvaneAssemblyRender
{
namespace
{
double layeredNoise (double a, double b)
{
    return 0.3 * valueNoise (2.03 * a + 17, 2.03 * b + 5) + 0.55 * valueNoise (a, b)
           + 0.15 * valueNoise (4.1 * a + 3, 4.1 * b + 29);
}

Rgb drawLandColour (uint32 seed)
{
    const bool summer = saltedUnit (seed, 0x75130f21) < 0.75;
    return summer
               ? Rgb { 0.08 + 0.05 * saltedUnit (seed, 0xfafed998), 0.17 + 0.05 * saltedUnit (seed, 0x80eaa40f), 0.05 }
               : Rgb { 0.24, 0.13 + 0.05 * saltedUnit (seed, 0x06d66e86), 0.03 };
}
}

WindowView::WindowView (uint32 sceneSeed)
    : seed (sceneSeed)
    , viewShift (40 * saltedUnit (seed, 0xd7781ace))
    , hillPhase (40 * saltedUnit (seed, 0x5d63e545))
    , horizon (0.3 + 0.24 * saltedUnit (seed, 0xe34fafbc))
    , blobCell (0.045 + 0.04 * saltedUnit (seed, 0x693b7a33))
    , blobDensity (0.1 + 0.14 * saltedUnit (seed, 0xef2744aa))
    , landColour (drawLandColour (seed))
{
}

Rgb WindowView::colourAt (double x, double y) const
{
    const auto shifted = x + viewShift;
    const auto belowHorizon = y - ((layeredNoise (2.2 * shifted, hillPhase + 3) - 0.5) * 0.16 + horizon);
    const auto landShare = clamp01 (belowHorizon / 0.14 + 0.5);
    const auto sky = Rgb { 0.66, 0.8, 1 } * (1.1 - 0.3 * y);

    if (landShare <= 0)
        return sky;

    const auto land = Rgb { 0.2, 0.22, 0.1 } * jmax (y - 0.75, 0.0)
                      + landColour * (0.5 + 0.9 * layeredNoise (3 * shifted, 3 * (hillPhase + y)));
    const auto blobs = Rgb { 0.55, 0.62, 0.42 } * (blobsAt (x, y) * clamp01 (1.4 - 1.2 * belowHorizon));
    return lerp (sky, blobs + land, landShare);
}

double WindowView::blobsAt (double x, double y) const
{
    const auto column = floorToInt (x / blobCell), row = floorToInt (y / blobCell);
    double sum = 0;

    for (auto j = row - 1; j <= row + 1; ++j)
        for (auto i = column - 1; i <= column + 1; ++i)
        {
            const auto cell = hashMix (((uint32) j * saltStep + 0xbba0cbe9) ^ ((uint32) i * goldenStep + 0x2b80c908));
            const auto blob = cellHash (cell, seed);

            if (toUnit (blob) > blobDensity)
                continue;

            const auto draw = [blob] (uint32 index) { return saltedUnit (blob, seriesSalt (index)); };
            const auto dx = x - (draw (0) + (double) i) * blobCell, dy = y - (draw (1) + (double) j) * blobCell;
            const auto outSquared = (dx * dx + dy * dy) / square ((0.2 + 0.4 * draw (2)) * blobCell);

            if (outSquared < 1)
                sum += (1 - wholePower (outSquared, 3)) * (0.15 + 0.35 * draw (3));
        }

    return sum;
}
}
