#include "dormant/effects/regions/Segmentation.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/support/PixelLoops.h"

namespace
{
using Rgb = std::array<uint8, 3>;

std::vector<RegionEdge> makeEdges (const RgbBytePlane& plane, float sigma)
{
    FloatPlane channels[3];

    for (size_t i = 0; i < 3; ++i)
    {
        FloatPlane channel (plane.width, plane.height);
        pixelsOf (channel, plane).forEach ([i] (float& out, const Rgb& in) { out = in[i]; });
        channels[i] = channel.smooth (sigma);
    }

    std::vector<RegionEdge> edges;
    edges.reserve (plane.getNumPixels() * 4);

    forEachPositionInOrder (
        areaOf (nullptr, plane),
        [&] (int x, int y)
        {
            for (auto other : { Point (x + 1, y), Point (x, y + 1), Point (x + 1, y + 1), Point (x + 1, y - 1) })
            {
                if (! plane.contains (other.x, other.y))
                    continue;

                const int from = y * plane.width + x, to = other.y * plane.width + other.x;
                const auto gap = [&] (int i) { return squared (channels[i].pixels[from] - channels[i].pixels[to]); };
                edges.push_back ({ std::sqrt (gap (0) + gap (1) + gap (2)), from, to });
            }
        });

    return edges;
}

RegionForest findRegions (const RgbBytePlane& plane, float sigma, float k, int minimumSize)
{
    auto edges = makeEdges (plane, sigma);
    auto forest = buildRegionForest ((int) plane.getNumPixels(), edges, k);

    for (size_t i = 0; i < edges.size() && minimumSize > 1; ++i)
    {
        const int a = forest.findRoot (edges[i].from), b = forest.findRoot (edges[i].to);

        if (a != b && jmin (forest.nodes[a].size, forest.nodes[b].size) < minimumSize)
            forest.unite (a, b);
    }

    return forest;
}

void giveMeanColours (RegionForest& forest, const RgbBytePlane& plane)
{
    std::vector<std::array<int64, 3>> sums (forest.nodes.size());

    for (size_t i = 0; i < sums.size(); ++i)
        for (size_t c = 0, root = (size_t) forest.findRoot ((int) i); c < 3; ++c)
            sums[root][c] += plane.pixels[i][c];

    for (size_t i = 0; i < sums.size(); ++i)
        if (auto& node = forest.nodes[i]; node.parent == (int) i)
            node.colour = { 255, (uint8) (sums[i][0] / node.size), (uint8) (sums[i][1] / node.size),
                            (uint8) (sums[i][2] / node.size) };
}

RgbBytePlane paintRegions (RegionForest& forest, int width, int height)
{
    RgbBytePlane result (width, height);

    for (size_t i = 0; i < result.getNumPixels(); ++i)
    {
        const auto colour = forest.nodes[(size_t) forest.findRoot ((int) i)].colour;
        result.pixels[i] = { colour.red, colour.green, colour.blue };
    }

    return result;
}

RgbBytePlane coloursOf (const SxImageRgbaBytes& image)
{
    RgbBytePlane plane (image.width, image.height);
    pixelsOf (plane, image).forEach ([] (Rgb& out, SxRgbaPixel in) { out = { in.red, in.green, in.blue }; });
    return plane;
}

void setColours (SxImageRgbaBytes& image, const RgbBytePlane& plane)
{
    pixelsOf (image, plane)
        .forEach (
            [] (SxRgbaPixel& out, const Rgb& in) {
                out = { out.alpha, in[0], in[1], in[2] };
            });
}
}

void FloatPlane::convolveEvenTransposed (FloatPlane& dest, const std::vector<float>& halfKernel) const
{
    const auto convolve = [&] (int x, int y)
    {
        const float* row = getRowPointer (y);
        float sum = row[x] * halfKernel[0];

        for (int i = 1; i < (int) halfKernel.size(); ++i)
            sum += halfKernel[(size_t) i] * (row[jmax (x - i, 0)] + row[jmin (x + i, width - 1)]);

        pixelAt (dest, y, x) = sum;
    };

    forEachPosition (areaOf (nullptr, *this), convolve, (int64) halfKernel.size());
}

FloatPlane FloatPlane::smooth (float sigma) const
{
    sigma = sigma > 0.01f ? jmin (sigma, 10000.0f) : 0.01f;
    std::vector<float> halfKernel;

    for (int i = 0; i <= (int) std::ceil (sigma * 4.0); ++i)
        halfKernel.push_back (std::exp (-0.5f * squared ((float) i / sigma)));

    normaliseKernel (halfKernel);

    FloatPlane transposed (height, width), result (width, height);
    convolveEvenTransposed (transposed, halfKernel);
    transposed.convolveEvenTransposed (result, halfKernel);
    return result;
}

void normaliseKernel (std::vector<float>& halfKernel)
{
    float sum = 0;

    for (size_t i = 0; i < halfKernel.size(); ++i)
        sum += (i == 0 ? 1.0f : 2.0f) * std::abs (halfKernel[i]);

    for (auto& tap : halfKernel)
        tap /= sum;
}

RegionForest segmentRgbPlane (const RgbBytePlane& plane, float sigma, float k, int minimumSize, int& regionCount,
                              bool randomColours)
{
    auto forest = findRegions (plane, sigma, k, minimumSize);
    regionCount = forest.regionCount;

    if (! randomColours)
        giveMeanColours (forest, plane);
    else
        for (auto& node : forest.nodes)
            node.colour = { 0, (uint8) std::rand(), (uint8) std::rand(), (uint8) std::rand() };

    return forest;
}

RgbBytePlane segmentRgbPlaneToImage (const RgbBytePlane& plane, float sigma, float k, int minimumSize, int& regionCount,
                                     bool randomColours)
{
    auto forest = segmentRgbPlane (plane, sigma, k, minimumSize, regionCount, randomColours);
    return paintRegions (forest, plane.width, plane.height);
}

RgbBytePlane segmentRgbPlaneWithPalette (const RgbBytePlane& plane, float sigma, float k, int minimumSize,
                                         int& regionCount, const std::vector<SxRgbaPixel>& palette)
{
    auto forest = segmentRgbPlane (plane, sigma, k, minimumSize, regionCount, false);

    if (! palette.empty())
        for (auto& node : forest.nodes)
            node.colour = palette[jmin (palette.size() - 1, (size_t) (noiseRandomFloat() * (float) palette.size()))];

    return paintRegions (forest, plane.width, plane.height);
}

RegionForest SxImageRgbaBytes::segmentRegions (float sigma, float k, float minimumSize) const
{
    int count;
    return segmentRgbPlane (coloursOf (*this), sigma, k, toInt (minimumSize), count, false);
}

void SxImageRgbaBytes::fillRegionsWithMeanColour (float sigma, float k, float minimumSize)
{
    int count;
    setColours (*this, segmentRgbPlaneToImage (coloursOf (*this), sigma, k, toInt (minimumSize), count, false));
}

void SxImageRgbaBytes::fillRegionsFromPalette (float sigma, float k, float minimumSize,
                                               const std::vector<SxRgbaPixel>& palette)
{
    int count;

    if (! palette.empty())
        setColours (*this,
                    segmentRgbPlaneWithPalette (coloursOf (*this), sigma, k, toInt (minimumSize), count, palette));
}

void SxImageRgbaBytes::regionsByWatershed (float sigma) { watershedSmoothCImg (10, sigma); }
