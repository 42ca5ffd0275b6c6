#include "dormant/effects/tone/Levels.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
ByteTable levelsTable (int black, int white, float gammaControl, float strength)
{
    const float gamma = gammaControl <= 0.5f ? gammaControl + 0.5f : (gammaControl - 0.49f) * 15 + 1;

    const auto mapped = [=] (int level) -> uint8
    {
        if (level >= white || level <= black)
            return level >= white ? 255 : 0;

        const auto stretched = toByte (((float) level - (float) black) / ((float) white / 255 - (float) black / 255));
        return gamma == 0 ? stretched : toByte (std::pow ((float) stretched / 255, gamma) * 255);
    };

    return makeByteTable ([&] (int level) { return mixBytes (level, mapped (level), strength); });
}

ByteTable posterTable (int levels)
{
    levels = jlimit (2, 256, levels);
    return makeByteTable ([levels] (int level)
                          { return 255 / (levels - 1) * jmin (level / (256 / levels), levels - 1); });
}

/** 255 at the range's end, falling to 0 over the feather. */
uint8 feathered (int64 distance, int feather)
{
    return distance < feather ? toByte ((1 - (float) distance / (float) feather) * 255) : 0;
}

void maskByGrey (const SxImageRgbaBytes& image, SxImageAlphaByte& mask, const ByteTable& table)
{
    pixelsOf (mask, image).forEach ([&table] (uint8& out, SxRgbaPixel in) { out = table[greyOf (in)]; });
}
}

void SxImageRgbaBytes::applyLevels (int black, int white, float gammaControl, float strength, const SxRect* rect)
{
    const auto table = levelsTable (black, white, gammaControl, strength);
    pixelsOf (*this).within (rect).forEach ([&table] (SxRgbaPixel& p) { p = p.alpha != 0 ? lookUp (table, p) : p; });
}

void SxImageAlphaByte::applyLevels (int black, int white, float gammaControl, float strength, const SxRect* rect)
{
    auto table = levelsTable (black, white, gammaControl, strength);
    table[0] = 0;
    applyTable (table, *this, *this, rect);
}

void SxImageRgbaBytes::posterise (int levels) { applyTable (posterTable (levels), *this, *this); }

void SxImageAlphaByte::posterise (int levels) { applyTable (posterTable (levels), *this, *this); }

LevelCounts greyHistogramOfSample (const SxImageRgbaBytes& image)
{
    constexpr int side = 100;
    SxImageRgbaBytes sample (side, side);

    if (image.getNumPixels() > 0)
        sample.resampleFrom (image, wholeRect (image.width, image.height), wholeRect (side, side), 0);

    LevelCounts counts {};
    pixelsOf (sample).inOrder ([&counts] (SxRgbaPixel p) { counts[greyOf (p)] += p.alpha != 0 ? 1 : 0; });
    return counts;
}

void autoLevels (SxImageRgbaBytes& image, float strength, const SxRect* rect)
{
    constexpr int enough = 10; // a thousandth of the samples
    const auto counts = greyHistogramOfSample (image);
    const auto darkest = std::find_if (counts.begin(), counts.end(), [] (int count) { return count >= enough; });
    const auto lightest = std::find_if (counts.rbegin(), counts.rend(), [] (int count) { return count > enough; });

    if (lightest == counts.rend())
        return;

    const int black = jmax (0, (int) (darkest - counts.begin()) - 1),
              white = jmin (255, (int) (counts.rend() - lightest));
    image.applyLevels (black, white, (float) (white - black) * 0.5f / 255, strength, rect);
}

int histogramPercentile (const LevelCounts& counts, int target)
{
    int64 sum = 0;

    for (int level = 0; level < 256; ++level)
        if ((sum += counts[(size_t) level]) >= target)
            return level;

    return 0;
}

void SxImageRgbaBytes::toneRangeMaskInto (SxImageAlphaByte& mask, int low, int high, int feather) const
{
    maskByGrey (*this, mask,
                makeByteTable (
                    [=] (int64 grey) {
                        return grey >= low && grey <= high ? 255
                                                           : feathered (grey < low ? low - grey : grey - high, feather);
                    }));
}

void SxImageRgbaBytes::toneRangeMaskUpperInto (SxImageAlphaByte& mask, int low, int high, int feather) const
{
    maskByGrey (
        *this, mask,
        makeByteTable ([=] (int64 grey)
                       { return grey >= low && grey < high ? 255 : feathered (std::abs (high - grey), feather); }));
}
