#include "dormant/shading/colours/Remapping.h"

#include "dormant/effects/quantiser/QuantKmeans.h"
#include "dormant/effects/quantiser/QuantNearestIndex.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/shading/colours/LinearRandom.h"

namespace
{
QuantColor operator+ (const QuantColor& p, const QuantColor& q)
{
    return { p.a + q.a, p.r + q.r, p.g + q.g, p.b + q.b };
}
QuantColor operator* (const QuantColor& p, float f) { return { p.a * f, p.r * f, p.g * f, p.b * f }; }
float sumOfSquares (const QuantColor& p) { return squared (p.r) + squared (p.g) + squared (p.b) + squared (p.a); }

/** The colour with as much of the error as keeps it near the range. */
QuantColor withError (const QuantColor& colour, const QuantColor& error, float maxDitherError)
{
    constexpr float highest = 1.03f, negligible = 1.0f / 32768;
    float share = 1;

    for (auto channel : { &QuantColor::r, &QuantColor::g, &QuantColor::b, &QuantColor::a })
    {
        const float value = colour.*channel, added = error.*channel;

        if (value + added > highest)
            share = jmin (share, (highest - value) / added);
        else if (value + added < 0)
            share = jmin (share, value / -added);
    }

    const float size = sumOfSquares (error);
    return colour + error * (size > maxDitherError ? share * 0.8f : (size < negligible ? 0 : share));
}

QuantColor errorToSpread (const QuantColor& wanted, const QuantColor& entry, float level, float maxDitherError)
{
    const auto error = wanted + entry * -1;
    const float factor = sumOfSquares (error) > maxDitherError ? level * 0.75f : level;

    auto spread = error * ((entry.a + 3) * 0.25f * factor);
    spread.a = error.a * factor;
    return spread;
}

/** Half a level of noise, so that the first row does not come out in stripes. */
std::vector<QuantColor> startingErrors (size_t count)
{
    auto& random = LinearRandom::forThisThread();
    random.setSeed (12345);
    std::vector<QuantColor> errors (count);

    for (auto& error : errors)
        for (auto* channel : { &error.r, &error.g, &error.b, &error.a })
            *channel = ((float) random.next() - LinearRandom::largest / 2.0f) / LinearRandom::largest / 255;

    return errors;
}
}

int remapImage (QuantPalette& palette, QuantImage& image, QuantRemapResult& result, const QuantOptions& options)
{
    try
    {
        result = { Plane<uint8> (image.pixels.width, image.pixels.height) };
    }
    catch (const std::bad_alloc&)
    {
        return remapOutOfMemory;
    }

    for (size_t i = 0; i < palette.entries.size(); ++i)
        if (palette.entries[i].colour.a < translucentBelow)
            result.translucentCount = (int) i + 1;

    auto ditherMap = std::exchange (image.ditherMap, SxFloatPlane());
    const bool usesMap = options.dither && ditherMap.getNumPixels() > 0 && options.speed < 6;

    if (usesMap || ! options.dither)
    {
        auto copy = palette;
        const double error = remapNearest (image, result, options.fixedPalette ? copy : palette, options.opaqueLimit);

        if (usesMap)
        {
            palette.error = palette.error < 0 ? error : palette.error;
            weightDitherMap (result, ditherMap);
        }
    }

    storeBytePalette (result, palette);

    if (options.dither)
        remapFloydSteinberg (image, result, palette, options.opaqueLimit, usesMap ? &ditherMap : nullptr, usesMap,
                             (float) jmax (0.0625, 2.4 * palette.error));

    return remapDone;
}

double remapNearest (const QuantImage& image, QuantRemapResult& result, QuantPalette& palette, float opaqueLimit)
{
    const auto gamma = buildQuantGammaTable (image.gamma);
    const auto nearest = QuantNearestIndex::create (palette);
    const auto clearIndex = nearest.findNearest ({}, opaqueLimit);
    QuantKmeans::Accumulators sums;
    QuantKmeans::clearAccumulators (palette, 1, sums);
    double differences = 0, count = 0;

    pixelsOf (result.indices, image.pixels)
        .inOrder (
            [&] (uint8& index, uint32 pixel)
            {
                const auto colour = gamma.convert (pixel);
                index = (uint8) clearIndex;

                if (float difference = 0; colour.a >= clearBelow)
                {
                    index = (uint8) nearest.findNearest (colour, opaqueLimit, &difference);
                    differences += difference;
                    ++count;
                }

                QuantKmeans::accumulate (colour, 1, palette, index, 0, sums);
            });

    QuantKmeans::finish (palette, 1, sums);
    return differences / jmax (1.0, count);
}

void remapFloydSteinberg (const QuantImage& image, QuantRemapResult& result, const QuantPalette& palette,
                          float opaqueLimit, const SxFloatPlane* ditherMap, bool usePreviousRemap, float maxDitherError)
{
    const auto gamma = buildQuantGammaTable (image.gamma);
    const auto nearest = QuantNearestIndex::create (palette);
    std::vector<float> tolerances;

    for (size_t i = 0; usePreviousRemap && i < palette.entries.size(); ++i)
        tolerances.push_back (palette.distanceToClosestOther (i) * 0.25f);

    const auto choose = [&] (const QuantColor& colour, uint32 previous)
    {
        if (colour.a < clearBelow)
            return nearest.findNearest ({}, opaqueLimit);

        const bool stays =
            usePreviousRemap && colourDifference (palette.entries[previous].colour, colour) < tolerances[previous];
        return stays ? previous : nearest.findNearest (colour, opaqueLimit);
    };

    // The rows of errors have a spare place at each end.
    const int width = image.pixels.width;
    auto errors = startingErrors ((size_t) width + 2);

    for (int y = 0; y < image.pixels.height; ++y)
    {
        std::vector<QuantColor> nextErrors (errors.size());
        const int ahead = y % 2 == 0 ? 1 : -1;

        for (int x = ahead > 0 ? 0 : width - 1; x >= 0 && x < width; x += ahead)
        {
            auto *here = &errors[(size_t) x + 1], *below = &nextErrors[(size_t) x + 1];
            const float level = ditherMap != nullptr ? pixelAt (*ditherMap, x, y) : 0.9375f;
            const auto colour = withError (gamma.convert (pixelAt (image.pixels, x, y)), *here * level, maxDitherError);
            auto& index = pixelAt (result.indices, x, y);
            index = (uint8) choose (colour, index);

            const auto sixteenth =
                errorToSpread (colour, palette.entries[index].colour, level, maxDitherError) * (1.0f / 16);
            here[ahead] = here[ahead] + sixteenth * 7;
            below[-ahead] = below[-ahead] + sixteenth * 3;
            below[0] = below[0] + sixteenth * 5;
            below[ahead] = below[ahead] + sixteenth;
        }

        errors = std::move (nextErrors);
    }
}

void storeBytePalette (QuantRemapResult& result, QuantPalette& palette)
{
    const auto gamma = buildQuantGammaTable (result.gamma);
    result.palette.clear();

    for (auto& entry : palette.entries)
    {
        auto& colour = entry.colour;
        const auto byteOf = [&] (float channel)
        { return toByte (std::pow (channel / colour.a, result.gamma / 0.5499f) * 256); };
        const auto bytes = colour.a < clearBelow ? SxRgbaPixel()
                                                 : SxRgbaPixel (toByte (colour.a * 256), byteOf (colour.r),
                                                                byteOf (colour.g), byteOf (colour.b));

        result.palette.push_back (bytes);
        colour = gamma.convert (toQuantPixel (bytes));
    }
}

void weightDitherMap (const QuantRemapResult& result, SxFloatPlane& map)
{
    constexpr float halfWayCount = 2.5f;
    const auto& indices = result.indices;

    for (int y = 0; y < indices.height; ++y)
    {
        const auto* row = indices.getRowPointer (y);

        for (int start = 0, end = 1; end < indices.width; ++end)
        {
            if (row[end] == row[start] && end < indices.width - 1)
                continue;

            float alike = 0;

            forEachPositionInOrder (PixelArea { start, y - 1, end - 1, y + 1 }.within (indices.width, indices.height),
                                    [&] (int u, int v)
                                    { alike += pixelAt (indices, u, v) == row[start] ? 1.0f : 0.0f; });

            for (int x = start; x <= end; ++x)
                pixelAt (map, x, y) *= 1 - halfWayCount / (halfWayCount + alike);

            start = end;
        }
    }
}
