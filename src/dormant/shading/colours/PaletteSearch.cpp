#include "dormant/shading/colours/PaletteSearch.h"

#include "dormant/effects/quantiser/MedianCut.h"
#include "dormant/effects/quantiser/PlaneFilters.h"
#include "dormant/effects/quantiser/QuantKmeans.h"
#include "dormant/effects/support/PixelLoops.h"

namespace
{
/** How far the channel that does so most departs from a straight line through its neighbours. */
float largestBend (const QuantColor& before, const QuantColor& here, const QuantColor& after)
{
    const auto bend = [&] (float QuantColor::*channel)
    { return std::abs (before.*channel + after.*channel - 2 * here.*channel); };
    return jmax (bend (&QuantColor::a), bend (&QuantColor::r), bend (&QuantColor::g), bend (&QuantColor::b));
}

/** Fills narrow gaps in the importance, so that only noisy areas lose it, and thin lines keep it. */
void smoothDetailPlanes (SxFloatPlane& importance, SxFloatPlane& edges)
{
    SxFloatPlane temporary (importance.width, importance.height);
    const auto filter = [&] (SxFloatPlane& plane, auto first, auto second)
    {
        first (plane.pixels, temporary.pixels, plane.width, plane.height);
        second (temporary.pixels, plane.pixels, plane.width, plane.height);
    };

    filter (importance, maxFilterCross, maxFilterCross);
    boxBlurFloatPlane (importance.pixels, temporary.pixels, importance.pixels, importance.width, importance.height, 3);
    filter (importance, maxFilterCross, minFilterCross);
    filter (importance, minFilterCross, minFilterCross);
    filter (edges, minFilterCross, maxFilterCross);
    pixelsOf (edges, importance).forEach ([] (float& edge, float weight) { edge = jmin (edge, weight); });
}

double refine (QuantHistogram& histogram, QuantPalette& palette, const QuantOptions& options, double error)
{
    const int effort = jmax (0, 8 - options.speed);
    const double smallestGain = std::ldexp (1.0, options.speed - 23);
    int passes = effort * effort / 2 + effort;

    // A limit wants the error measured.
    if (passes == 0 && error < 0 && options.largestError < noErrorLimit)
        passes = 1;

    for (double previous = noErrorLimit; passes > 0; previous = error)
    {
        error = QuantKmeans::iterate (histogram, palette, options.opaqueLimit);

        if (std::abs (previous - error) < smallestGain || error > 3 * options.largestError)
            break;

        if (error <= 1.5 * options.largestError)
            --passes;
    }

    return error;
}
}

void buildDetailPlanes (QuantImage& image)
{
    const auto gamma = buildQuantGammaTable (image.gamma);
    const auto colourAt = [&] (int x, int y) { return gamma.convert (clampedPixel (image.pixels, x, y)); };
    image.importance = image.edges = SxFloatPlane (image.pixels.width, image.pixels.height);

    forEachPosition (areaOf (nullptr, image.pixels),
                     [&] (int x, int y)
                     {
                         const auto here = colourAt (x, y);
                         const float across = largestBend (colourAt (x - 1, y), here, colourAt (x + 1, y));
                         const float down = largestBend (colourAt (x, y - 1), here, colourAt (x, y + 1));
                         pixelAt (image.importance, x, y) = squared (squared (1 - (across + down) / 2));
                         pixelAt (image.edges, x, y) = 1 - jmax (across, down);
                     });

    smoothDetailPlanes (image.importance, image.edges);
}

std::optional<QuantPalette> quantiseHistogram (QuantHistogram& histogram, const QuantOptions& options)
{
    QuantPalette palette;
    double error = 0;

    if (histogram.items.empty() || ((int) histogram.items.size() <= options.maxColours && options.wantedError == 0))
    {
        for (auto& item : histogram.items)
            palette.entries.push_back ({ item.colour, item.countedWeight });
    }
    else
    {
        error = -1;
        palette = findBestPalette (histogram, options.maxColours, 56 - 9 * options.speed, options, error);
        error = refine (histogram, palette, options, error);
    }

    if (error > options.largestError)
        return {};

    sortPalette (palette, options);
    palette.error = error;
    return palette;
}

QuantPalette findBestPalette (QuantHistogram& histogram, int maxColours, int trials, const QuantOptions& options,
                              double& error)
{
    const double wanted = options.wantedError;
    double overshoot = trials > 0 ? 1.05 : 1, least = noErrorLimit;
    std::optional<QuantPalette> best;

    do
    {
        auto palette = medianCutPalette (histogram, options.opaqueLimit, (uint32) maxColours, wanted * overshoot,
                                         jmax (least, wanted, 90.0 / 65536) * 1.2);

        if (trials <= 0)
            return palette;

        const double found =
            QuantKmeans::iterate (histogram, palette, options.opaqueLimit,
                                  ! best && wanted > 0 ? QuantKmeans::Callback() : adjustHistogramWeight);
        const auto size = (int) palette.entries.size();

        if (! best || found < least || (found <= wanted && size < maxColours))
        {
            if (found > 0 && found < wanted)
                overshoot = jmin (wanted / found, overshoot * 1.25);

            best = std::move (palette);
            least = found;
            maxColours = jmin (maxColours, size + 1);
            trials -= 1;
        }
        else
        {
            for (auto& item : histogram.items)
                item.searchWeight = (item.countedWeight + item.searchWeight) * 0.5f;

            overshoot = 1;
            trials -= found > 4 * least ? 9 : 6;
        }
    } while (trials > 0);

    error = least;
    return *best;
}

void adjustHistogramWeight (QuantHistogramItem& item, float difference)
{
    item.searchWeight = (item.countedWeight + item.searchWeight) * std::sqrt (1 + difference);
}

float QuantPalette::distanceToClosestOther (size_t index) const
{
    auto closest = (float) noErrorLimit;

    for (size_t other = 0; other < entries.size(); ++other)
        if (other != index)
            closest = jmin (closest, colourDifference (entries[other].colour, entries[index].colour));

    return closest;
}

void sortPalette (QuantPalette& palette, const QuantOptions& options)
{
    const auto first = palette.entries.begin(), end = palette.entries.end();
    const auto alphaBelow = [] (float limit)
    { return [limit] (const QuantPaletteEntry& entry) { return entry.colour.a < limit; }; };

    if (const auto clear = std::find_if (first, end, alphaBelow (clearBelow)); options.clearEntryLast && clear != end)
    {
        std::iter_swap (clear, end - 1);
        std::stable_sort (first, end - 1, compareQuantPopularity);
    }
    else
    {
        std::stable_sort (first, end, compareQuantPopularity);
        std::stable_partition (first, end, alphaBelow (translucentBelow));
    }
}

bool compareQuantPopularity (const QuantPaletteEntry& a, const QuantPaletteEntry& b)
{
    return a.popularity < b.popularity;
}
