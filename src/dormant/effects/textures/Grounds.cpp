#include "dormant/effects/noise/SxFractalNoise.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/textures/GreyTextures.h"

namespace
{
/** Eats into the solid runs of a mask from one side after the other. */
struct Erosion
{
    void eatFrom (Point<int> corner, Point<int> step)
    {
        const bool alongRows = step.y == 0;
        const int length = alongRows ? reference.width : reference.height;
        const int end = step.y < 0 ? length - 1 : length;

        for (int line = 0; line < (alongRows ? reference.height : reference.width); ++line)
        {
            const auto at = [&] (int i) { return corner + (alongRows ? Point (0, line) : Point (line, 0)) + step * i; };
            const auto isSolid = [&] (int i) { return pixelAt (reference, at (i).x, at (i).y) == 255; };

            for (int i = alongRows ? 2 : 1; i < length && i < length - lastReach; ++i)
            {
                if (! isSolid (i) || isSolid (i - 1))
                    continue;

                lastReach = noise.sample ((float) at (i).x / cellSize, (float) at (i).y / cellSize) * depth;

                for (int k = 0; k < lastReach / 2 && i + 2 * k < end; ++k)
                    if (const auto p = at (i + k); target.contains (p.x, p.y))
                        pixelAt (target, p.x, p.y) = 0;
            }
        }
    }

    const SxImageAlphaByte& reference;
    SxImageAlphaByte& target;
    SxFractalNoise noise;
    float cellSize;
    double depth;
    double lastReach = 0; // scans end that far before the border
};
}

void SxImageRgbaBytes::displaceByTexture (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest,
                                          const SxImageAlphaByte& texture, float textureScale, float strength)
{
    const Unchanged input (source, dest);
    dest.copyPixelsFrom (source);

    if (texture.getNumPixels() == 0)
        return;

    const auto scaled = [textureScale] (int size) { return jlimit (1, 16384, toInt ((float) size * textureScale)); };
    const auto tile = SxImageAlphaByte::createCopy (&texture);
    tile->resizeInPlace (scaled (texture.width), scaled (texture.height), 3);

    std::array<Point<float>, 256> moves;

    for (size_t level = 0; level < moves.size(); ++level)
    {
        const float share = (float) level / 255;
        const auto angle = (float) (share * MathConstants<double>::twoPi);
        moves[level] = Point (std::sin (angle), std::cos (angle)) * (share * strength);
    }

    forEachPositionInOrder (areaOf (nullptr, source),
                            [&] (int x, int y)
                            {
                                const auto move = moves[pixelAt (*tile, x % tile->width, y % tile->height)];

                                if (const int column = toInt (move.x + (float) x), row = toInt (move.y + (float) y);
                                    dest.contains (column, row))
                                    pixelAt (dest, column, row) = pixelAt (*input, x, y);
                            });
}

void SxImageRgbaBytes::applyCanvasTexture (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float amount)
{
    displaceByTexture (source, dest, *loadGreyTexture ("Oil_Effect_General", "Canvas"), amount * 0.15f + 2,
                       amount * 0.75f);
    dest.medianFilterThreaded (toInt (amount * 0.5f + 1));
}

void SxImageAlphaByte::applyFibreToneCurve()
{
    applyTable (makeByteTable ([] (int v)
                               { return v < 20 ? v / 20.0 * 193 : (v < 50 ? (1 - (v - 20) / 30.0) * 65 + 128 : 128); }),
                *this, *this);
}

void SxImageAlphaByte::applyFibres (const String& packGroup, float contrast)
{
    const auto fibres = loadGreyTexture (packGroup, "Fibers");
    fibres->resizeInPlace (width, height, 1);
    applyFibreToneCurve();

    pixelsOf (*this, *fibres)
        .forEach (
            [contrast] (uint8& value, uint8 fibre) {
                value =
                    toByte (toByte (value < 128 ? fibre * value >> 8 : 128 + (value - 128) * fibre / 128) * contrast);
            });
}

void SxImageAlphaByte::erodeEdgesWithNoise (const SxImageAlphaByte& reference, SxImageAlphaByte& target, int cellSize,
                                            int seed, double depth)
{
    const Unchanged input (reference, target);
    Erosion erosion { *input, target, SxFractalNoise (seed), (float) jmax (1, cellSize), depth };
    erosion.eatFrom ({}, { 1, 0 });
    erosion.eatFrom ({ reference.width - 1, 0 }, { -1, 0 });
    erosion.eatFrom ({}, { 0, 1 });
    erosion.eatFrom ({ 0, reference.height - 1 }, { 0, -1 });
}
