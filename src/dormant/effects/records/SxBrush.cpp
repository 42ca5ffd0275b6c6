#include "dormant/effects/records/SxBrush.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
int limitedSide (int64 side) { return (int) jlimit<int64> (1, SxBrush::largestDabSide, side); }
}

SxBrush::SxBrush (float diameterToUse, float softnessToUse, float opacityToUse)
    : diameter (diameterToUse)
    , softness (softnessToUse)
    , opacity (opacityToUse)
{
}

void SxBrush::allocateDab (int width, int height)
{
    dab = makeRef<SxImageAlphaByte> (limitedSide (width), limitedSide (height));
    scaledDab = lentDab = nullptr;
}

void SxBrush::rebuildDab()
{
    const bool textured = texture != nullptr && texture->getNumPixels() > 0;
    const int width = limitedSide (toInt (diameter + 0.99f));
    const int height = textured ? limitedSide ((int64) width * texture->height / texture->width) : width;
    allocateDab (width, height);

    const float radius = diameter / 2, innerRadius = radius - radius * softness, slope = 1 / (radius - innerRadius);

    const auto fullValueAt = [&] (int x, int y) -> float
    {
        if (! textured)
            return 255;

        return pixelAt (*texture, (int) ((int64) x * (texture->width - 1) / jmax (1, width - 1)),
                        (int) ((int64) y * (texture->height - 1) / jmax (1, height - 1)));
    };

    forEachPosition (
        areaOf (nullptr, *dab),
        [&] (int x, int y)
        {
            const float distance =
                std::sqrt (squared ((float) x - (float) width / 2) + squared ((float) y - (float) height / 2));
            const float coverage =
                distance < innerRadius ? 1 : (distance < radius ? smoothStep ((radius - distance) * slope) : 0);
            pixelAt (*dab, x, y) = toByte (coverage * opacity * fullValueAt (x, y));
        });
}

const SxImageAlphaByte* SxBrush::getScaledDab (float scale)
{
    if (dab == nullptr)
        rebuildDab();

    const int width = limitedSide (toInt ((float) dab->width * scale));
    const int height = limitedSide (toInt ((float) dab->height * scale));
    const auto fits = [&] (auto& mask) { return mask != nullptr && mask->width == width && mask->height == height; };

    if (! fits (dab) && ! fits (scaledDab))
    {
        scaledDab = makeRef<SxImageAlphaByte> (width, height);
        scaledDab->drawFrom (*dab, wholeRect (dab->width, dab->height), wholeRect (width, height), 1);
    }

    if (const auto& wanted = fits (dab) ? dab : scaledDab; lentDab != wanted)
        lentDab = wanted;

    return lentDab.get();
}

uint8 SxBrush::getDabValue (float x, float y) const
{
    const int column = toInt (x), row = toInt (y);
    return lentDab != nullptr && lentDab->contains (column, row) ? pixelAt (*lentDab, column, row) : 0;
}
