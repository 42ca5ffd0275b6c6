#include "dormant/shading/colours/LevelPosteriser.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
double linearLight (size_t value) { return std::pow ((double) value / 255, 2.2); }

/** Each value goes to the level below it while the way down is shorter than the way up times the bias. */
ByteTable levelTable (const LevelSet& levels, double bias = 1)
{
    ByteTable table;

    for (size_t value = 0, lower = 0, upper = 0; value < table.size(); ++value)
    {
        if (value == upper)
            for (lower = value; upper < 255 && (upper == lower || ! levels[upper]);)
                ++upper;

        const double down = linearLight (value) - linearLight (lower), up = linearLight (upper) - linearLight (value);
        table[value] = (uint8) (down < up * bias ? lower : upper);
    }

    return table;
}

double errorOf (const LevelHistogram& histogram, const LevelSet& levels)
{
    const auto nearest = levelTable (levels);
    double error = 0;

    for (size_t value = 0; value < histogram.size(); ++value)
        error += squared (linearLight (value) - linearLight (nearest[value])) * histogram[value];

    return error;
}
}

void posteriseLevels (SxImageRgbaBytes& picture, int maxLevels, bool dither)
{
    constexpr int mostRounds = 100;
    int count = jlimit (2, 256, maxLevels);
    LevelSet levels;

    for (int i = 0; i < count; ++i)
        levels.set ((size_t) (i * 255 / (count - 1)));

    LevelHistogram histogram;
    accumulateLevelHistogram (picture, histogram);

    // The ends are levels anyway.
    if (histogram.front() != 0 && count > 2)
    {
        histogram.front() = 0;
        --count;
    }

    if (count > 2)
        histogram.back() = 0;

    double error = 65535;

    for (int round = 0; round < mostRounds; ++round)
    {
        refineLevels (histogram, levels);

        if (const double previous = std::exchange (error, errorOf (histogram, levels)); error == previous)
            break;
    }

    applyLevelTables (picture, levels, dither);
}

void accumulateLevelHistogram (const SxImageRgbaBytes& picture, LevelHistogram& histogram)
{
    histogram.fill (0);

    pixelsOf (picture).inOrder (
        [&] (SxRgbaPixel pixel)
        {
            histogram[pixel.alpha] += pixel.alpha == 0 ? 4 : 1;

            for (auto value : { pixel.red, pixel.green, pixel.blue })
                histogram[value] += pixel.alpha / 255.0;
        });
}

void refineLevels (const LevelHistogram& histogram, LevelSet& levels)
{
    constexpr double slack = 1.0e-9; // the mean of a single value is that value, however the division rounds
    const auto nearest = levelTable (levels);
    LevelHistogram weights {}, moments {};

    for (size_t value = 0; value < histogram.size(); ++value)
    {
        weights[nearest[value]] += histogram[value];
        moments[nearest[value]] += (double) value * histogram[value];
    }

    levels.reset().set (0).set (255);

    for (size_t level = 1; level < 255; ++level)
        if (weights[level] != 0)
            levels.set (toByte (moments[level] / weights[level] + slack));
}

void applyLevelTables (SxImageRgbaBytes& picture, const LevelSet& levels, bool dither)
{
    const ByteTable tables[] = { levelTable (levels, dither ? 0.5 : 1), levelTable (levels, dither ? 2 : 1) };

    forEachPosition (areaOf (nullptr, picture),
                     [&] (int x, int y)
                     {
                         const auto& table = tables[(x + y) % 2];
                         auto& pixel = pixelAt (picture, x, y);
                         pixel = table[pixel.alpha] == 0 ? SxRgbaPixel()
                                                         : withAlpha (lookUp (table, pixel), table[pixel.alpha]);
                     });
}
