#include "dormant/effects/noise/SxFractalNoise.h"
#include "dormant/effects/support/PixelLoops.h"

namespace
{
constexpr int neutralGrain = 127;

SxFractalNoise makeNoise (int seed, float divisor, float period, int octaves, float gain)
{
    SxFractalNoise noise (seed);
    noise.setDivisor (divisor);
    noise.setPeriod (period);
    noise.setOctaveCount (octaves);
    noise.setGain (gain);
    return noise;
}

SxFractalNoise filmNoise (int seed, int octaves) { return makeNoise (seed, 5, 20, octaves, 0.75f); }

/** Where a column or row lies in one octave's lattice. */
struct LatticePlace
{
    explicit LatticePlace (float coordinate)
        : cell (toInt (coordinate))
        , weight (smoothStep (jlimit (-1.0f, 1.0f, coordinate - (float) cell)))
    {
    }

    float between (int from, int to) const { return (float) from + (float) (to - from) * weight; }

    int cell;
    float weight;
};

/** Value noise whose left lattice values are not looked up but carried over from the right whenever a cell ends. Where
    cells are smaller than a pixel they lag behind, which gives the grain its look. */
void fillWithGrain (SxImageAlphaByte& mask, const SxFractalNoise& noise, float size, float scale,
                    const SxPoint& offset = {})
{
    const float divisor = size / 15 * scale;

    forEachRow (0, mask.height - 1, (int64) mask.width * 32,
                [&] (int y)
                {
                    std::vector<int> sums ((size_t) mask.width);

                    for (int octave = 0; octave < noise.octaveCount; ++octave)
                    {
                        const auto inLattice = [&] (float pixels)
                        { return pixels * noise.octaveScales[octave] / divisor; };
                        const LatticePlace row (inLattice ((float) y + offset.y));
                        const int upperKey = noise.getRowKey (row.cell), lowerKey = noise.getRowKey (row.cell + 1);
                        int upperLeft = hashLatticePair (0, upperKey), lowerLeft = hashLatticePair (0, lowerKey);

                        for (int x = 0; x < mask.width; ++x)
                        {
                            const LatticePlace column (inLattice ((float) x + offset.x));
                            const int upperRight = hashLatticePair (column.cell + 1, upperKey),
                                      lowerRight = hashLatticePair (column.cell + 1, lowerKey);
                            const float value = row.between (toInt (column.between (upperLeft, upperRight)),
                                                             toInt (column.between (lowerLeft, lowerRight)));
                            sums[x] = toInt ((float) sums[x] + value * noise.octaveAmplitudes[octave]);

                            if (toInt (inLattice ((float) (x + 1))) > column.cell)
                            {
                                upperLeft = upperRight;
                                lowerLeft = lowerRight;
                            }
                        }
                    }

                    std::transform (sums.begin(), sums.end(), mask.getRowPointer (y),
                                    [] (int sum) { return toByte (sum / 257); });
                });
}

SxRgbaPixel withGrain (SxRgbaPixel pixel, SxRgbaPixel grains, float strength)
{
    return mapColours ([strength] (int level, int grain)
                       { return (float) level + (float) (grain - neutralGrain) * strength; },
                       pixel, grains);
}
}

void SxImageAlphaByte::fillGrain (float size, float scale, int seed, const SxPoint& offset)
{
    fillWithGrain (*this, filmNoise (seed, 7), size, scale, offset);
}

void SxImageAlphaByte::generateGrain (float size, float scale, int seed) { fillGrain (size, scale, seed, {}); }

void SxImageAlphaByte::fillValueNoise (float size, float scale, int seed)
{
    fillWithGrain (*this, filmNoise (seed, 4), size, scale);
}

void SxImageAlphaByte::fillGrainOctaves (float size, float scale, int octaves, float gain, int seed)
{
    fillWithGrain (*this, makeNoise (seed, 20, 10, octaves, gain), size, scale);
}

void SxImageAlphaByte::fillFractalNoise (int seed, float divisor, float period, float octaves, float divisorFactor)
{
    const auto noise = makeNoise (seed, divisor * divisorFactor, period, toInt (octaves), 0.5f);
    const auto fillPixel = [&] (int x, int y)
    { pixelAt (*this, x, y) = toByte (noise.sample ((float) x, (float) y) * 255); };
    forEachPosition (areaOf (nullptr, *this), fillPixel, 32);
}

void SxImageRgbaBytes::addColourGrain (float size, float scale, int seed, float strength)
{
    SxImageAlphaByte grains[] { { width, height }, { width, height }, { width, height } };

    for (uint32 i = 0; i < 3; ++i)
        grains[i].fillValueNoise (size, scale, (int) ((uint32) seed + i));

    pixelsOf (*this, grains[0], grains[1], grains[2])
        .forEach (
            [strength] (SxRgbaPixel& p, uint8 r, uint8 g, uint8 b) {
                p = withGrain (p, { 0, r, g, b }, strength);
            });
}

void SxImageRgbaBytes::applyGrain (const SxImageAlphaByte* grain, float size, float scale, int seed, float strength,
                                   const SxRect* rect)
{
    std::optional<SxImageAlphaByte> own;

    if (grain == nullptr)
        own.emplace (width, height).generateGrain (size, scale, seed);

    pixelsOf (*this, own ? *own : *grain)
        .within (rect)
        .forEach ([strength] (SxRgbaPixel& p, uint8 g) { p = withGrain (p, greyPixel (0, g), strength); });
}

void SxImageAlphaByte::applyGrain (const SxImageAlphaByte* grain, float size, float scale, int seed, float strength)
{
    std::optional<SxImageAlphaByte> own;

    if (grain == nullptr)
    {
        own.emplace (width, height).generateGrain (size, scale, seed);
        smoothBoxBlurInto (*own, *own, scale * 1.5f);
    }

    pixelsOf (*this, own ? *own : *grain)
        .forEach ([kept = (int) (toUnit (1 - strength) * 256)] (uint8& value, uint8 g)
                  { value = mixBytesFixed (toByte (value + g - neutralGrain), value, kept); });
}

SxRgbaPixel& SxRgbaPixel::addGrain (uint8 grain, float strength)
{
    return addGrainPerChannel (grain, grain, grain, strength);
}

SxRgbaPixel& SxRgbaPixel::addGrainPerChannel (uint8 redGrain, uint8 greenGrain, uint8 blueGrain, float strength)
{
    return *this = mixPixels (withGrain (*this, { 0, redGrain, greenGrain, blueGrain }, 1), *this, 1 - strength);
}
