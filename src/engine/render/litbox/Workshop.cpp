#include "engine/render/litbox/Workshop.h"

#include "engine/render/basics/Hashes.h"

namespace KelvaneAssemblyRender
{
namespace
{
/** From 0 at a border to 1 at the given depth inside it. */
double softEdge (double depth, double softness) { return smoothStep (clamp01 (depth / softness)); }

double ramp (double value, double low, double high) { return softEdge (value - low, high - low); }

double findScratch (double x, double z)
{
    constexpr double directions[][2] {
        { 0.99, 0.12 }, { 0.82, 0.57 }, { 0.26, -0.97 }, { 0.64, -0.77 }, { 0.93, -0.36 }
    };
    double deepest = 0;

    for (int i = 0; i < numElementsInArray (directions); ++i)
    {
        const auto [dx, dz] = directions[i];
        const auto along = dx * x + dz * z, across = dx * z - dz * x;

        if (const auto line = valueNoise (0.034 * along + 17 * i, 5 * i + 1.9 * across); line > 0.87)
        {
            const auto where = valueNoise (0.016 * along + 40 * i, 9 * i + 0.06 * across);
            deepest = jmax (deepest, ramp (line, 0.87, 0.95) * ramp (where, 0.58, 0.72));
        }
    }

    return deepest;
}
}

Rgb workshopWallPattern (double a, double b)
{
    const auto seam = 1 - 0.16 * bell (frac (a / 0.74 + 0.31) - 0.5, 0.000484);
    const auto rail = 1 - 0.12 * bell (b - 0.7, 0.0009);
    auto colour = lerp (Rgb { 0.4, 0.27, 0.15 }, Rgb { 0.52, 0.37, 0.22 }, valueNoise (1.7 * a + 20, 1.3 * b + 4))
                  * ((0.9 + 0.2 * valueNoise (6 * a + 8, 5 * b + 30)) * seam * rail);

    for (const auto post : { -0.63, 0.3 })
        colour = lerp (colour, Rgb { 0.6, 0.46, 0.29 }, softEdge (0.085 - std::abs (a - post), 0.05));

    const auto shelfShadow = softEdge (-0.12 - a, 0.12) * softEdge (0.05 - std::abs (b - 0.34), 0.035);
    const auto darkPanel = softEdge (0.25 - std::abs (b - 0.58), 0.06) * softEdge (0.24 - std::abs (a + 0.93), 0.07);
    const auto bluePanel = softEdge (0.16 - std::abs (a + 1.02), 0.06) * softEdge (0.18 - std::abs (b - 0.13), 0.06);
    const auto lightPanel = softEdge (b - 0.02, 0.08) * softEdge (a - 0.8, 0.13);

    colour = colour * (1 - 0.55 * shelfShadow);
    colour = lerp (colour, Rgb { 0.07, 0.072, 0.08 }, darkPanel);
    colour = lerp (colour, Rgb { 0.05, 0.16, 0.42 }, bluePanel);
    colour = lerp (colour, Rgb { 0.62, 0.63, 0.65 }, lightPanel);

    const auto lamp = 0.3 * std::exp (-(square (b - 1.05) / 0.16 + square (a - 0.12) / 0.3025));
    return colour * (lamp + 0.8 + 0.36 * softEdge (b, 1));
}

Rgb applyWorkbenchWear (Rgb colour, double x, double z)
{
    const auto stain =
        ramp (0.65 * valueNoise (0.008 * x + 31, 0.008 * z + 7) + 0.35 * valueNoise (0.027 * x + 3, 0.027 * z + 51),
              0.38, 0.8);
    const auto grey = 0.1 * (colour.r + colour.g + colour.b) / 3;
    colour = (colour * 0.82 + Rgb { grey + 0.022, grey + 0.018, grey + 0.013 })
             * Rgb { 1 - 0.24 * stain, 1 - 0.29 * stain, 1 - 0.36 * stain };

    if (const auto grime = ramp (valueNoise (0.021 * x + 90, 0.027 * z + 14), 0.74, 0.9); grime > 0)
        colour = colour * (1 - (0.5 * valueNoise (0.19 * x, 0.19 * z) + 0.5) * grime * 0.3);

    colour += Rgb { 0.04, 0.036, 0.03 } * ramp (valueNoise (0.008 * x + 60, 0.012 * z + 33), 0.55, 0.85);
    colour = colour * (1 - 0.22 * findScratch (x, z));

    if (const auto spot = ramp (valueNoise (0.75 * x + 11, 0.75 * z + 23), 0.9, 0.96); spot > 0)
        colour = colour * (1 - 0.45 * ramp (valueNoise (0.05 * x + 70, 0.05 * z + 2), 0.45, 0.6) * spot);

    return colour;
}
}
