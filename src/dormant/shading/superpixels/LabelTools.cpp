#include "dormant/shading/superpixels/LabelTools.h"

#include "dormant/effects/support/PixelLoops.h"
#include "dormant/shading/colours/LinearRandom.h"

#include <numeric>

namespace
{
/** Tables by label have a first place for the pixels without one. */
size_t slotOf (int label) { return label < 0 ? 0 : (size_t) label + 1; }

size_t countSlots (const LabelPlane& labels)
{
    return slotOf (std::accumulate (labels.pixels, labels.pixels + labels.getNumPixels(), 0,
                                    [] (int a, int b) { return jmax (a, b); }))
           + 1;
}

void paintSlots (const LabelPlane& labels, SxImageRgbaBytes& picture, std::vector<SxRgbaPixel> colours)
{
    colours.front() = {};
    pixelsOf (picture, labels)
        .forEach ([&] (SxRgbaPixel& pixel, int label) { pixel = withAlpha (colours[slotOf (label)], pixel.alpha); });
}
}

void paintLabelMeans (const LabelPlane& labels, SxImageRgbaBytes& picture)
{
    struct Sums
    {
        int64 red = 0, green = 0, blue = 0, count = 0;
    };

    std::vector<Sums> sums (countSlots (labels));

    pixelsOf (picture, labels)
        .inOrder (
            [&] (SxRgbaPixel pixel, int label)
            {
                auto& sum = sums[slotOf (label)];
                sum = { sum.red + pixel.red, sum.green + pixel.green, sum.blue + pixel.blue, sum.count + 1 };
            });

    std::vector<SxRgbaPixel> means;

    for (auto& sum : sums)
    {
        const auto count = jmax<int64> (1, sum.count);
        means.emplace_back (255, (uint8) (sum.red / count), (uint8) (sum.green / count), (uint8) (sum.blue / count));
    }

    paintSlots (labels, picture, std::move (means));
}

void paintRandomLabelColours (const LabelPlane& labels, SxImageRgbaBytes& picture)
{
    std::vector<SxRgbaPixel> colours (countSlots (labels));

    for (auto& colour : colours)
        for (auto* channel : { &colour.blue, &colour.green, &colour.red })
            *channel = (uint8) LinearRandom::forThisThread().next();

    paintSlots (labels, picture, std::move (colours));
}

void relabelConsecutive (LabelPlane& labels)
{
    std::vector<int> newLabels (countSlots (labels), -1);
    int next = 0;

    pixelsOf (labels).inOrder (
        [&] (int& label)
        {
            auto& newLabel = newLabels[slotOf (label)];

            if (label >= 0 && newLabel < 0)
                newLabel = next++;

            label = newLabel;
        });
}

int countDistinctLabels (const LabelPlane& labels)
{
    std::vector<bool> seen (countSlots (labels));
    pixelsOf (labels).inOrder ([&] (int label) { seen[slotOf (label)] = true; });
    return (int) std::count (seen.begin() + 1, seen.end(), true);
}

SxRef<SxImageRgbaBytes> outlineSuperpixels (const LabelPlane& labels, const SxImageRgbaBytes& picture,
                                            const std::array<int, 3>& blueGreenRed)
{
    const SxRgbaPixel outline (0, (uint8) blueGreenRed[2], (uint8) blueGreenRed[1], (uint8) blueGreenRed[0]);
    auto result = SxImageRgbaBytes::createCopy (&picture);

    forEachPosition (areaOf (nullptr, labels, picture),
                     [&] (int x, int y)
                     {
                         const auto differs = [&] (int u, int v)
                         { return clampedPixel (labels, u, v) != pixelAt (labels, x, y); };

                         if (differs (x, y - 1) || differs (x, y + 1) || differs (x - 1, y) || differs (x + 1, y))
                             pixelAt (*result, x, y) = outline;
                     });

    return result;
}

float perceivedBrightness (SxRgbaPixel colour)
{
    const auto power = [] (float level) { return squared (level / 255); };
    return (float) std::sqrt (0.241 * power (colour.red) + 0.691 * power (colour.green) + 0.068 * power (colour.blue));
}

bool isBrighter (SxRgbaPixel a, SxRgbaPixel b) { return perceivedBrightness (a) > perceivedBrightness (b); }

std::vector<float> firstDifferences (std::vector<float> values)
{
    std::adjacent_difference (values.begin(), values.end(), values.begin());
    return values;
}

std::vector<Point<uint16>> neighbours8 (uint32 point, int width, int height)
{
    constexpr Point<int> offsets[] = { { 1, 0 },  { 0, -1 },  { -1, 0 }, { 0, 1 },
                                       { 1, -1 }, { -1, -1 }, { -1, 1 }, { 1, 1 } };
    std::vector<Point<uint16>> neighbours;

    for (auto offset : offsets)
        if (const auto at = Point ((int) (point & 0xffff), (int) (point >> 16)) + offset;
            juce::Rectangle (width, height).contains (at))
            neighbours.emplace_back ((uint16) at.x, (uint16) at.y);

    return neighbours;
}

void maskCentroid (const SxImageAlphaByte& mask, int& x, int& y)
{
    Point<int64> sum;
    int64 count = 0;

    forEachPositionInOrder (areaOf (nullptr, mask),
                            [&] (int column, int row)
                            {
                                if (pixelAt (mask, column, row) != 0)
                                {
                                    sum.addXY (column, row);
                                    ++count;
                                }
                            });

    x = (int) (sum.x / jmax<int64> (1, count));
    y = (int) (sum.y / jmax<int64> (1, count));
}

uint32 adler32Checked (uint32 start, const uint8* bytes, size_t length, bool nonZero)
{
    if (bytes == nullptr)
        return 1;

    constexpr uint32 modulus = 65521;
    constexpr size_t blockBytes = 5552; // the most that the sums hold
    uint32 first = start & 0xffff, second = start >> 16;

    for (size_t done = 0; done < length; first %= modulus, second %= modulus)
        for (const auto end = jmin (length, done + blockBytes); done < end; second += first)
            first += bytes[done++];

    const uint32 sum = second << 16 | first;
    return nonZero && sum == 0 ? 0xffffffff : sum;
}
