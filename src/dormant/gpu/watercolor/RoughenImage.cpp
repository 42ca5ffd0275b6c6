#include "dormant/effects/noise/SxFractalNoise.h"
#include "dormant/effects/support/Bytes.h"
#include "framework/core/Parallel.h"
#include "framework/image/SxImageAlphaByte.h"

namespace
{
/** Adds one octave's values, up to 65535 times its amplitude, along a row. */
void addOctave (std::vector<int>& sums, const SxFractalNoise& noise, size_t octave, int y, float featureSize)
{
    const auto latticeAt = [&] (int pixel)
    { return (double) ((float) pixel * noise.octaveScales[octave] / featureSize); };
    const auto blend = [] (int from, int to, double t) { return (int) (t * t * (to - from) * (3 - 2 * t) + from); };
    const int row = toInt (latticeAt (y)), upperKey = noise.getRowKey (row), lowerKey = noise.getRowKey (row + 1);
    const auto down = (float) (latticeAt (y) - row);
    int upperLeft = hashLatticePair (0, upperKey), lowerLeft = hashLatticePair (0, lowerKey);

    for (int x = 0; x < (int) sums.size(); ++x)
    {
        const int column = toInt (latticeAt (x));
        const int upperRight = hashLatticePair (column + 1, upperKey),
                  lowerRight = hashLatticePair (column + 1, lowerKey);
        const double across = jmin (latticeAt (x) - column, 1.0);
        const int upper = blend (upperLeft, upperRight, across), lower = blend (lowerLeft, lowerRight, across);
        const float value = (float) (lower - upper) * down * down * (3 - 2 * down) + (float) upper;
        sums[(size_t) x] = toInt (value * noise.octaveAmplitudes[octave] + (float) sums[(size_t) x]);

        if (toInt (latticeAt (x + 1)) > column)
        {
            upperLeft = upperRight;
            lowerLeft = lowerRight;
        }
    }
}
}

void SxImageAlphaByte::generateRoughenImage (float size, float scale, int seed)
{
    parallelFor (2, [&] (int half) { roughenRows (size, scale, seed, height * half / 2, height * (half + 1) / 2); });
}

void SxImageAlphaByte::roughenRows (float size, float scale, int seed, int firstRow, int endRow)
{
    SxFractalNoise noise (seed);
    noise.setDivisor (5);
    noise.setPeriod (20);
    noise.setOctaveCount (4);
    noise.setGain (0.75f);

    constexpr float smallestFeature = 0.001f;
    const float featureSize = std::max (smallestFeature, size / 15 * scale);

    for (int y = firstRow; y < endRow; ++y)
    {
        std::vector<int> sums ((size_t) width);

        for (size_t octave = 0; octave < (size_t) noise.octaveCount; ++octave)
            addOctave (sums, noise, octave, y, featureSize);

        std::transform (sums.begin(), sums.end(), getRowPointer (y), [] (int sum) { return toByte (sum / 257); });
    }
}
