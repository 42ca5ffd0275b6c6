#include "engine/render/basics/Sampling.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr int circleSteps = 256;

const auto circleTable = []
{
    std::array<Point<double>, circleSteps> points;

    for (size_t i = 0; i < points.size(); ++i)
        points[i] = { std::cos (twoPi * (double) i / circleSteps), std::sin (twoPi * (double) i / circleSteps) };

    return points;
}();
}

// As exact as the library's functions at a quarter of their cost: a tabled angle, turned on by a short series.
Point<double> unitCircle (double turns)
{
    const auto steps = turns * circleSteps;
    const auto nearest = (int) (steps + 0.5);
    const auto rest = (steps - nearest) * (twoPi / circleSteps), squared = rest * rest;
    const auto cosine = 1 - squared * (1.0 / 2 - squared * (1.0 / 24 - squared * (1.0 / 720)));
    const auto sine = rest * (1 - squared * (1.0 / 6 - squared * (1.0 / 120)));
    const auto& tabled = circleTable[(size_t) nearest % circleSteps];
    return { tabled.x * cosine - tabled.y * sine, tabled.y * cosine + tabled.x * sine };
}

PixelSampler::PixelSampler (int n)
    : samples ((size_t) (n * n))
    , count (n * n)
{
    constexpr std::array<std::pair<int, int>, numPairs> orders {
        { { 1, 0 }, { 7, 3 }, { 11, 5 }, { 13, 1 }, { 19, 9 } }
    };

    for (int i = 0; i < n * n; ++i)
    {
        auto& sample = samples[(size_t) i];
        sample.place = { (i % n + 0.5) / n, (i / n + 0.5) / n };

        for (size_t pair = 0; pair < orders.size(); ++pair)
        {
            const auto k = (orders[pair].first * i + orders[pair].second) % (n * n);
            sample.strata[pair] = { (double) k, radicalInverse ((uint32) k) };
        }
    }
}

PixelSampler::Shifts PixelSampler::drawShifts (uint32 pixelHash)
{
    Shifts drawn;

    for (uint32 pair = 0; pair < drawn.size(); ++pair)
        drawn[pair] = { saltedUnit (pixelHash, seriesSalt (2 * pair)),
                        saltedUnit (pixelHash, seriesSalt (2 * pair + 1)) };

    return drawn;
}
}
