#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/support/PixelLoops.h"

// All of these go on with what they have already moved when they work in place.

namespace
{
template <class Raster>
void scatterInSquare (const Raster& source, Raster& dest, float radius, int seed)
{
    copyPixels (source, dest);
    setNoiseSeed (seed);
    const auto moved = [radius] (int at) { return toInt ((noiseRandomFloat() * radius + (float) at) - radius * 0.5f); };

    forEachPositionInOrder (areaOf (nullptr, source),
                            [&] (int x, int y)
                            {
                                const int column = moved (x), row = moved (y);

                                if (dest.contains (column, row))
                                    pixelAt (dest, column, row) = pixelAt (source, x, y);
                            });
}

template <class Raster>
void scatterAtAngles (Raster& raster, float radius, int seed, float angleRange)
{
    setNoiseSeed (seed);
    const auto offset = [radius] (float factor)
    { return toInt (std::floor (factor * (2 * noiseRandomFloat() * radius - radius))); };

    forEachPositionInOrder (areaOf (nullptr, raster),
                            [&] (int x, int y)
                            {
                                const float angle = noiseRandomFloat() * angleRange - MathConstants<float>::pi;
                                const int column = x + offset (std::sin (angle)), row = y + offset (std::cos (angle));

                                if (raster.contains (column, row))
                                    pixelAt (raster, column, row) = pixelAt (raster, x, y);
                            });
}
}

void SxImageRgbaBytes::scatterInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius, int seed)
{
    scatterInSquare (source, dest, radius, seed);
}

void SxImageAlphaByte::scatterInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float radius, int seed)
{
    scatterInSquare (source, dest, radius, seed);
}

void SxImageRgbaBytes::scatterPixels (float radius, int seed)
{
    scatterAtAngles (*this, radius, seed, MathConstants<float>::pi);
}

void SxImageAlphaByte::scatterPixels (float radius, int seed)
{
    scatterAtAngles (*this, radius, seed, MathConstants<float>::twoPi);
}
