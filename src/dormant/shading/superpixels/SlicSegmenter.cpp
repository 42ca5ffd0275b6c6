#include "dormant/shading/superpixels/SlicSegmenter.h"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/core/SharedHelpers.h"

namespace
{
using Pixel = Point<int>;

/** Calls visit (pixel) for the neighbours that lie in the plane, clockwise from the left: all, or every other. */
template <int count, class Raster, class Visit>
void forEachNeighbour (const Raster& plane, Pixel at, Visit&& visit)
{
    constexpr Pixel offsets[] = {
        { -1, 0 }, { -1, -1 }, { 0, -1 }, { 1, -1 }, { 1, 0 }, { 1, 1 }, { 0, 1 }, { -1, 1 }
    };

    for (int i = 0; i < 8; i += 8 / count)
        if (const auto next = at + offsets[i]; plane.contains (next.x, next.y))
            visit (next);
}

template <class Raster>
auto& valueAt (Raster& plane, Pixel at)
{
    return pixelAt (plane, at.x, at.y);
}

/** Evenly spread, the pixels left over too. */
std::vector<int> spreadAlong (int size, int step)
{
    const int count = jmax (1, (int) ((double) size / step + 0.5));
    const double spare = (size - (double) step * count) / count;
    std::vector<int> positions;

    for (int i = 0; i < count; ++i)
        positions.push_back (jlimit (0, size - 1, i * step + step / 2 + (int) (i * spare)));

    return positions;
}

std::vector<Pixel> squareGrid (int width, int height, int step)
{
    std::vector<Pixel> seeds;
    const auto columns = spreadAlong (width, step);

    for (int y : spreadAlong (height, step))
        for (int x : columns)
            seeds.emplace_back (x, y);

    return seeds;
}

/** A picture thinner than half the spacing gets its one row or column on the far edge. */
std::vector<Pixel> staggeredGrid (int width, int height, double spacing)
{
    const int half = (int) (spacing / 2);
    const int top = jmin (half, height - 1), left = jmin (half, width - 1);
    std::vector<Pixel> seeds;

    for (int row = 0, y = top; y < height; y = (int) (++row * spacing + top))
        for (int first = left + row % 2 * half, column = 0, x = first; x < width;
             x = (int) (first + ++column * spacing))
            seeds.emplace_back (x, y);

    return seeds;
}

/** Numbers the connected pieces anew, gives small ones to a neighbour, and returns how many there are. */
int mergeFragments (LabelPlane& labels, size_t largestFragment)
{
    LabelPlane merged (labels.width, labels.height, -1);
    std::vector<Pixel> piece;
    int count = 0, adjacent = 0;

    const auto growPiece = [&] (int x, int y)
    {
        if (pixelAt (merged, x, y) >= 0)
            return;

        forEachNeighbour<4> (merged, { x, y },
                             [&] (Pixel next)
                             { adjacent = valueAt (merged, next) >= 0 ? valueAt (merged, next) : adjacent; });

        const auto claim = [&, label = pixelAt (labels, x, y)] (Pixel pixel)
        {
            if (valueAt (merged, pixel) < 0 && valueAt (labels, pixel) == label)
                valueAt (merged, piece.emplace_back (pixel)) = count;
        };

        piece.clear();
        claim ({ x, y });

        for (size_t i = 0; i < piece.size(); ++i)
            forEachNeighbour<4> (merged, piece[i], claim);

        if (piece.size() > largestFragment)
            ++count;
        else
            for (auto pixel : piece)
                valueAt (merged, pixel) = adjacent;
    };

    forEachPositionInOrder (areaOf (nullptr, labels), growPiece);
    labels = std::move (merged);
    return jmax (1, count);
}

/** The pixels with at least two neighbours of another label; for a thin line, neighbours on it do not count. */
Plane<uint8> markBorders (const LabelPlane& labels, bool thin)
{
    Plane<uint8> marked (labels.width, labels.height);

    forEachPositionInOrder (areaOf (nullptr, labels),
                            [&] (int x, int y)
                            {
                                int others = 0;
                                forEachNeighbour<8> (labels, { x, y },
                                                     [&] (Pixel next) {
                                                         others += valueAt (labels, next) != pixelAt (labels, x, y)
                                                                   && ! (thin && valueAt (marked, next));
                                                     });
                                pixelAt (marked, x, y) = others >= 2;
                            });

    return marked;
}

double linearLightOf (int level)
{
    static const auto table = []
    {
        std::array<double, 256> values;

        for (size_t i = 0; i < values.size(); ++i)
        {
            const double share = (double) i / 255;
            values[i] = share <= 0.04045 ? share / 12.92 : std::pow ((share + 0.055) / 1.055, 2.4);
        }

        return values;
    }();

    return table[toByte (level)];
}
}

void SlicSegmenter::pixelToXyz (int red, int green, int blue, double& x, double& y, double& z)
{
    const double r = linearLightOf (red), g = linearLightOf (green), b = linearLightOf (blue);
    x = 0.4124564 * r + 0.3575761 * g + 0.1804375 * b;
    y = 0.2126729 * r + 0.7151522 * g + 0.0721750 * b;
    z = 0.0193339 * r + 0.1191920 * g + 0.9503041 * b;
}

void SlicSegmenter::pixelToLab (int red, int green, int blue, double& l, double& a, double& b)
{
    double x, y, z;
    pixelToXyz (red, green, blue, x, y, z);

    const auto perceived = [] (double t) { return t > 0.008856 ? std::cbrt (t) : (903.3 * t + 16) / 116; };
    const double lightness = perceived (y);
    l = 116 * lightness - 16;
    a = 500 * (perceived (x / 0.950456) - lightness);
    b = 200 * (lightness - perceived (z / 1.088754));
}

void SlicSegmenter::toLabPlanes (const SxImageRgbaBytes& picture, Channel& l, Channel& a, Channel& b)
{
    for (auto* plane : { &l, &a, &b })
        *plane = Channel (picture.width, picture.height);

    pixelsOf (picture, l, a, b)
        .inOrder ([] (SxRgbaPixel in, auto&... lab) { pixelToLab (in.red, in.green, in.blue, lab...); });
}

void SlicSegmenter::framesToLabPlanes (const std::vector<const SxImageRgbaBytes*>& frames, std::vector<Channel>& l,
                                       std::vector<Channel>& a, std::vector<Channel>& b)
{
    const auto frameCount = frames.size();

    for (auto* planes : { &l, &a, &b })
        planes->resize (frameCount);

    for (size_t i = 0; i < frameCount; ++i)
        toLabPlanes (*frames[i], l[i], a[i], b[i]);
}

void SlicSegmenter::segmentWithStep (const SxImageRgbaBytes& picture, LabelPlane& labels, int& labelCount, int step)
{
    const int width = jmax (1, picture.width), height = jmax (1, picture.height);
    step = jlimit (1, 2 * jmax (width, height), step);
    labelCount = segment (picture, labels, squareGrid (width, height, step), step, 10,
                          (int) ((int64) picture.getNumPixels() / squared ((int64) step)));
}

void SlicSegmenter::segmentWithCount (const SxImageRgbaBytes& picture, LabelPlane& labels, int& labelCount, int count)
{
    const double spacing = jmax (1.0, std::sqrt ((double) picture.getNumPixels() / jmax (1, count)));
    labelCount = segment (picture, labels, staggeredGrid (jmax (1, picture.width), jmax (1, picture.height), spacing),
                          5 * (int) (spacing + 2), 5, count);
}

int SlicSegmenter::segment (const SxImageRgbaBytes& picture, LabelPlane& labels, const std::vector<Pixel>& seeds,
                            int step, int iterations, int expectedCount)
{
    labels = LabelPlane (picture.width, picture.height, -1);
    toLabPlanes (picture, lPlane, aPlane, bPlane);

    if (picture.getNumPixels() == 0)
        return 1;

    std::vector<Centre> centres;

    for (auto seed : seeds)
        centres.push_back (centreNear (seed));

    cluster (std::move (centres), labels, step, iterations);
    return mergeFragments (labels, picture.getNumPixels() / (size_t) jmax (1, expectedCount) / 4);
}

double SlicSegmenter::edgeStrength (Pixel at) const
{
    if (at.x == 0 || at.y == 0 || at.x == lPlane.width - 1 || at.y == lPlane.height - 1)
        return 0;

    double strength = 0;

    for (auto step : { Pixel (1, 0), Pixel (0, 1) })
        for (auto* plane : { &lPlane, &aPlane, &bPlane })
            strength += squared (valueAt (*plane, at - step) - valueAt (*plane, at + step));

    return strength;
}

// A centre that starts on an edge has the colour of neither side.
SlicSegmenter::Centre SlicSegmenter::centreNear (Pixel seed) const
{
    auto best = seed;
    forEachNeighbour<8> (lPlane, seed,
                         [&] (Pixel next) { best = edgeStrength (next) < edgeStrength (best) ? next : best; });
    return { valueAt (lPlane, best), valueAt (aPlane, best), valueAt (bPlane, best), (double) best.x, (double) best.y };
}

void SlicSegmenter::cluster (std::vector<Centre> centres, LabelPlane& labels, int step, int iterations) const
{
    const int reach = step < 10 ? step * 3 / 2 : step;
    const double spatialWeight = 1 / squared ((double) step);
    std::vector<double> largestColourGaps (centres.size(), 100);
    Channel distances (labels.width, labels.height), colourGaps (labels.width, labels.height);

    const auto claimWindow = [&] (int label)
    {
        const auto centre = centres[(size_t) label];
        const double colourWeight = 1 / largestColourGaps[(size_t) label];
        const auto window = PixelArea { (int) (centre.x - reach), (int) (centre.y - reach),
                                        (int) (centre.x + reach) - 1, (int) (centre.y + reach) - 1 }
                                .within (labels.width, labels.height);

        for (int y = window.top; y <= window.bottom; ++y)
        {
            const auto *l = lPlane.getRowPointer (y), *a = aPlane.getRowPointer (y), *b = bPlane.getRowPointer (y);
            auto *gaps = colourGaps.getRowPointer (y), *nearest = distances.getRowPointer (y);
            auto* owners = labels.getRowPointer (y);

            for (int x = window.left; x <= window.right; ++x)
            {
                gaps[x] = squared (l[x] - centre.l) + squared (a[x] - centre.a) + squared (b[x] - centre.b);
                const double distance =
                    gaps[x] * colourWeight + (squared (x - centre.x) + squared (y - centre.y)) * spatialWeight;

                if (distance < nearest[x])
                {
                    nearest[x] = distance;
                    owners[x] = label;
                }
            }
        }
    };

    for (int iteration = 0; iteration < iterations; ++iteration)
    {
        distances.fill (std::numeric_limits<double>::max());

        for (int label = 0; label < (int) centres.size(); ++label)
            claimWindow (label);

        pixelsOf (labels, colourGaps)
            .inOrder (
                [&] (int label, double gap)
                {
                    if (label >= 0 && gap > largestColourGaps[(size_t) label])
                        largestColourGaps[(size_t) label] = gap;
                });

        centres = meansOf (labels, centres.size());
    }
}

std::vector<SlicSegmenter::Centre> SlicSegmenter::meansOf (const LabelPlane& labels, size_t count) const
{
    std::vector<Centre> means (count);
    std::vector<int> sizes (count);

    forEachPositionInOrder (areaOf (nullptr, labels),
                            [&] (int x, int y)
                            {
                                if (const int label = pixelAt (labels, x, y); label >= 0)
                                {
                                    auto& sum = means[(size_t) label];
                                    sum = { sum.l + pixelAt (lPlane, x, y), sum.a + pixelAt (aPlane, x, y),
                                            sum.b + pixelAt (bPlane, x, y), sum.x + x, sum.y + y };
                                    ++sizes[(size_t) label];
                                }
                            });

    for (size_t i = 0; i < count; ++i)
        for (auto* value : { &means[i].l, &means[i].a, &means[i].b, &means[i].x, &means[i].y })
            *value /= jmax (1, sizes[i]);

    return means;
}

void SlicSegmenter::fillWithRandomColours (SxImageRgbaBytes& picture, int count)
{
    LabelPlane labels;
    int labelCount = 0;
    segmentWithCount (picture, labels, labelCount, count);

    const auto randomByte = [] { return toByte (randomUnitFloat() * 255); };
    std::vector<SxRgbaPixel> colours ((size_t) labelCount);
    std::generate (colours.begin(), colours.end(),
                   [&] {
                       return SxRgbaPixel { 255, randomByte(), randomByte(), randomByte() };
                   });
    pixelsOf (picture, labels).inOrder ([&] (SxRgbaPixel& pixel, int label) { pixel = colours[(size_t) label]; });
}

void SlicSegmenter::traceBorders (uint32* target, const LabelPlane& labels, uint32 colour)
{
    Plane<uint32> out (target, labels.width, labels.height);
    const auto marked = markBorders (labels, true);
    pixelsOf (out, marked).inOrder ([colour] (uint32& value, bool isBorder) { value = isBorder ? colour : value; });
}

void SlicSegmenter::traceBordersTwoTone (uint32* target, const LabelPlane& labels)
{
    Plane<uint32> out (target, labels.width, labels.height);
    const auto marked = markBorders (labels, false);

    forEachPositionInOrder (areaOf (nullptr, out),
                            [&] (int x, int y)
                            {
                                if (! pixelAt (marked, x, y))
                                    return;

                                pixelAt (out, x, y) = 0xffffff;
                                forEachNeighbour<8> (out, { x, y },
                                                     [&] (Pixel next)
                                                     { valueAt (out, next) = valueAt (marked, next) ? 0xffffff : 0; });
                            });
}
