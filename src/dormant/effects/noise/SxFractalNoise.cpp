#include "dormant/effects/noise/SxFractalNoise.h"

namespace
{
constexpr float unitPerLevel = 1.5259022e-05f; // 1 / 65535

float ease (float from, float to, float t) { return from + (to - from) * smoothStep (t); }
}

SxFractalNoise& SxFractalNoise::init (int newSeed)
{
    setSeed (newSeed);
    gain = 0.5f;
    period = 10;
    divisor = 1;
    setOctaveCount (4);
    return *this;
}

void SxFractalNoise::setPeriod (float newPeriod)
{
    period = newPeriod;
    rebuildOctaves();
}

void SxFractalNoise::setGain (float newGain)
{
    gain = newGain;
    rebuildOctaves();
}

void SxFractalNoise::setDivisor (float newDivisor)
{
    divisor = newDivisor;
    rebuildOctaves();
}

void SxFractalNoise::setOctaveCount (int count)
{
    octaveCount = jmin (count, maxOctaves);
    rebuildOctaves();
}

void SxFractalNoise::rebuildOctaves()
{
    const float cells = period / divisor;
    int frequency = jmax (toInt (cells), 2);
    const float ratio = (float) frequency > cells ? cells / (float) frequency : 1;
    float amplitude = 1, sum = 0;

    for (int i = 0; i < octaveCount; ++i)
    {
        sum += amplitude;
        octaveFrequencies[i] = frequency;
        octaveAmplitudes[i] = amplitude;
        octaveScales[i] = (float) frequency / period * ratio;
        frequency = jmax (toInt ((float) frequency * 1.97f), frequency + 1);
        amplitude *= (gain - 0.5f) + 0.5f;
    }

    for (int i = 0; i < octaveCount; ++i)
        octaveAmplitudes[i] /= sum;
}

float SxFractalNoise::latticeValue (float u, float v) const
{
    const int column = toInt (u) - (u < 0), row = toInt (v) - (v < 0);

    const auto along = [&] (int key) {
        return ease ((float) hashLatticePair (column, key), (float) hashLatticePair (column + 1, key),
                     u - (float) column);
    };

    return ease (along (getRowKey (row)), along (getRowKey (row + 1)), v - (float) row);
}

float SxFractalNoise::sample (float x, float y) const
{
    int sum = 0;

    for (int i = 0; i < octaveCount; ++i)
        sum = toInt (latticeValue (x * octaveScales[i], y * octaveScales[i]) * octaveAmplitudes[i] + (float) sum);

    return (float) sum * unitPerLevel;
}

float SxFractalNoise::sampleTiled (float x, float y) const
{
    float sum = 0;

    for (int i = 0; i < octaveCount; ++i)
    {
        const float u = x * octaveScales[i], v = y * octaveScales[i];
        const int column = toInt (u), row = toInt (v);
        const int upper = row % octaveFrequencies[i], lower = (upper + 1) % octaveFrequencies[i];

        const auto down = [&] (int at)
        {
            const int key = wholeBits ((float) at + seed);
            return ease ((float) hashLatticePair (upper, key), (float) hashLatticePair (lower, key), v - (float) row)
                   * octaveAmplitudes[i];
        };

        sum += ease (down (column), down (column + 1), u - (float) column);
    }

    return sum * unitPerLevel;
}

float SxFractalNoise::sampleTurbulence (float x, float y) const
{
    float sum = 0;

    for (int i = 0; i < octaveCount; ++i)
        sum += std::abs ((latticeValue (x * octaveScales[i], y * octaveScales[i]) / 65535 - 0.5f) * 2)
               * octaveAmplitudes[i];

    return sum;
}

float SxFractalNoise::sampleWarped (float x, float y, int type) const
{
    if (type != 1 && type != 2 && type != 5)
        return 0;

    const float shift = sample (x, y) * divisor;
    return type == 2 ? sample (x, shift + 6 * y) : sample (x + shift, y + shift);
}

float SxFractalNoise::sample1D (float x) const
{
    const int cell = toInt (std::floor (x));
    const auto valueAt = [this] (int at) { return (float) hashLatticePair (wholeBits (seed), at) * unitPerLevel; };
    return ease (valueAt (cell), valueAt (cell + 1), x - (float) cell);
}
