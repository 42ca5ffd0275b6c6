#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/support/PixelLoops.h"

void SxImageRgbaBytes::scatterFibres (const SxImageRgbaBytes* colourSource, const SxImageAlphaByte& mask, float spacing,
                                      float length, bool useSourceColours, SxRgbaPixel colour, float fibreWidth,
                                      float scale)
{
    const float density = 1 / (spacing * spacing * scale), reach = length * scale;
    const bool hasSource = useSourceColours && colourSource != nullptr && colourSource->getNumPixels() > 0;

    const auto sourceColourAt = [&] (int x, int y)
    {
        return clampedPixel (*colourSource, (int) ((int64) x * colourSource->width / width),
                             (int) ((int64) y * colourSource->height / height));
    };

    const auto drawFibre = [&] (int x, int y)
    {
        const auto random = [key = (uint32) y * (uint32) height + (uint32) x] (uint32 offset)
        { return hashedRandomFloat ((int) (key + offset), 0); };
        const auto near = [&] (int position, uint32 offset)
        { return (float) position + (random (offset) - 0.5f) * reach; };

        if (const float share = pixelAt (mask, x, y); share > 0 && share * density / 255 > random (0))
            drawTaperedSegment (hasSource ? sourceColourAt (x, y) : colour, near (x, 1), near (y, 3), fibreWidth, 1,
                                near (x, 2), near (y, 4), fibreWidth, 1, scale);
    };

    forEachPositionInOrder (areaOf (nullptr, *this, mask), drawFibre);
}

void SxImageRgbaBytes::drawTaperedSegment (SxRgbaPixel colour, float x1, float y1, float width1, float opacity1,
                                           float x2, float y2, float width2, float opacity2, float minimumWidth)
{
    const float length = std::hypot (x2 - x1, y2 - y1);

    if (! (length > 0))
        return;

    constexpr float shortestCap = 0.01f;
    const float dirX = (x2 - x1) / length, dirY = (y2 - y1) / length, reach = jmax (minimumWidth, width1, width2);
    const PixelArea box { toInt (jmin (x1, x2) - reach), toInt (jmin (y1, y2) - reach), toInt (jmax (x1, x2) + reach),
                          toInt (jmax (y1, y2) + reach) };

    const auto drawPixel = [&] (int x, int y)
    {
        const float along = ((float) x - x1) * dirX + ((float) y - y1) * dirY;
        const float across = ((float) y - y1) * dirX - ((float) x - x1) * dirY;
        float halfWidth = jmap (along / length, width1, width2), opacity = jmap (along / length, opacity1, opacity2);

        // What would be thinner than the minimum fades instead.
        if (minimumWidth > halfWidth)
        {
            opacity *= halfWidth / minimumWidth;
            halfWidth = minimumWidth;
        }

        const float intoCap =
            along < 0 ? along / jmax (width1, shortestCap) : jmax (0.0f, along - length) / jmax (width2, shortestCap);
        const float towardsRim = squared (intoCap) + squared (across / halfWidth);

        if (towardsRim < 1 && opacity > 0)
        {
            const float coverage = toByte ((1 - std::sqrt (towardsRim)) * 255 * opacity);
            pixelAt (*this, x, y).blendOver (colour, toByte (coverage / 255 * colour.alpha));
        }
    };

    forEachPositionInOrder (box.within (width, height), drawPixel);
}
