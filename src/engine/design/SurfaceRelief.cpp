#include "engine/design/SurfaceRelief.h"
#include "framework/core/Parallel.h"

namespace
{
constexpr int numLevels = 8;
constexpr float baseWeights[numLevels] = { 0.5f, 1.0f, 0.9f, 0.6f, 0.4f, 0.25f, 0.15f, 0.1f };

double getCellMM (int level) { return 0.15 * (1 << level); }

template <typename Number>
Number smoothstep (Number u)
{
    return u * u * (3 - 2 * u);
}

/** Triangular noise from -1 to 1 at a whole-number position. */
float noiseAt (int seed, int level, int x, int y)
{
    auto c = ((uint32) level * 0x029e1867u - (uint32) seed * 0x34e54ce1u) ^ ((uint32) x * 0x8da6b343u)
             ^ ((uint32) y * 0xd8163841u);
    c ^= c >> 16;
    c *= 0x85ebca6bu;
    c ^= c >> 13;
    c *= 0xc2b2ae35u;
    return (float) ((c >> 16) + ((c ^ (c >> 16)) & 0xffff)) / 65535.0f - 1.0f;
}

int floorHalf (int n) { return n >> 1; }
int ceilHalf (int n) { return (n + 1) >> 1; }

/** Values at whole-number nodes, the first one at (x0, y0). */
struct NoiseGrid
{
    NoiseGrid (int left, int top, int right, int bottom)
        : x0 (left)
        , y0 (top)
        , width (right - left + 1)
        , height (bottom - top + 1)
        , values ((size_t) width * (size_t) height)
    {
    }

    /** The grid of twice the cell size that covers this one with the nodes its refinement needs. */
    NoiseGrid makeCoarser() const
    {
        return { floorHalf (x0) - 2, floorHalf (y0) - 2, ceilHalf (x0 + width - 1) + 2,
                 ceilHalf (y0 + height - 1) + 2 };
    }

    float* row (int y) { return values.data() + (size_t) (y - y0) * (size_t) width; }
    const float* row (int y) const { return values.data() + (size_t) (y - y0) * (size_t) width; }

    int x0, y0, width, height;
    std::vector<float> values;
};

/** Cubic B-spline refinement by two: value (k) gives the coarse value at node k. */
template <typename GetValue>
float subdivide (int fineNode, GetValue&& value)
{
    const auto k = floorHalf (fineNode);

    if ((fineNode & 1) != 0)
        return (value (k) + value (k + 1)) * 0.5f;

    return (value (k - 1) + 6 * value (k) + value (k + 1)) * 0.125f;
}

void subdivideNoiseGrid (const NoiseGrid& coarse, NoiseGrid& fine)
{
    NoiseGrid wide (fine.x0, coarse.y0, fine.x0 + fine.width - 1, coarse.y0 + coarse.height - 1);

    for (int y = coarse.y0; y < coarse.y0 + coarse.height; ++y)
        for (int x = fine.x0; x < fine.x0 + fine.width; ++x)
            wide.row (y)[x - fine.x0] = subdivide (x, [&] (int k) { return coarse.row (y)[k - coarse.x0]; });

    for (int y = fine.y0; y < fine.y0 + fine.height; ++y)
        for (int x = 0; x < fine.width; ++x)
            fine.row (y)[x] = subdivide (y, [&] (int k) { return wide.row (k)[x]; });
}

struct SplineWeights
{
    float value[4], slope[4];
};

SplineWeights cubicBSplineWeights (float t)
{
    const auto cube = [] (float x) { return x * x * x; };

    return { { cube (1 - t) / 6, (3 * cube (t) - 6 * t * t + 4) / 6, (-3 * cube (t) + 3 * t * t + 3 * t + 1) / 6,
               cube (t) / 6 },
             { -(1 - t) * (1 - t) / 2, (3 * t * t - 4 * t) / 2, (-3 * t * t + 2 * t + 1) / 2, t * t / 2 } };
}

/** A slow change of strength across the sheet, on cells of 24 mm. */
class LargeScaleNoise
{
public:
    LargeScaleNoise (int seed, double yMM, double widthMM)
    {
        const auto row = (int) std::floor (yMM / cellMM);
        const auto fy = smoothstep ((float) (yMM / cellMM - row));

        for (int column = 0; column <= (int) (widthMM / cellMM) + 1; ++column)
            band.push_back ((1 - fy) * noiseAt (seed, 31, column, row) + fy * noiseAt (seed, 31, column, row + 1));
    }

    float getModulation (double xMM) const
    {
        const auto column = (int) (xMM / cellMM);
        const auto fx = smoothstep ((float) (xMM / cellMM - column));
        return 1 + 0.4f * ((1 - fx) * band[(size_t) column] + fx * band[(size_t) column + 1]);
    }

private:
    static constexpr double cellMM = 24;
    std::vector<float> band;
};

/** The sum of all levels that are not finer than a pixel, on the finest grid of them. */
NoiseGrid makeHeights (int seed, double widthMM, double heightMM, double pixelMM, int& finestLevel)
{
    float weights[numLevels];
    finestLevel = numLevels - 1;

    for (int level = numLevels; --level >= 0;)
    {
        const auto fade = jlimit (0.0, 1.0, (getCellMM (level) / pixelMM - 0.75) * 4);
        weights[level] = baseWeights[level] * (float) smoothstep (fade);

        if (weights[level] > 0)
            finestLevel = level;
    }

    const auto cell = getCellMM (finestLevel);
    std::vector<NoiseGrid> grids { { -2, -2, (int) std::ceil (widthMM / cell) + 2,
                                     (int) std::ceil (heightMM / cell) + 2 } };

    while (finestLevel + (int) grids.size() < numLevels)
        grids.push_back (grids.back().makeCoarser());

    for (auto i = grids.size(); i-- > 0;)
    {
        auto& grid = grids[i];
        const auto level = finestLevel + (int) i;

        if (i + 1 < grids.size())
            subdivideNoiseGrid (grids[i + 1], grid);

        for (int y = grid.y0; y < grid.y0 + grid.height; ++y)
            for (int x = grid.x0; x < grid.x0 + grid.width; ++x)
                grid.row (y)[x - grid.x0] += weights[level] * noiseAt (seed, level, x, y);
    }

    return std::move (grids.front());
}
} // namespace

void synthesiseSurfaceRelief (int seed, double widthMM, double heightMM, int widthPixels, int heightPixels,
                              uint8* pixels, int lineStride)
{
    const auto pixelWidthMM = widthMM / widthPixels;
    const auto pixelHeightMM = heightMM / heightPixels;
    int level;
    const auto grid = makeHeights (seed, widthMM, heightMM, jmax (pixelWidthMM, pixelHeightMM), level);
    const auto cellMM = getCellMM (level);
    const auto slopeFactor = (float) (0.6 / cellMM);

    std::vector<float> shades ((size_t) widthPixels * (size_t) heightPixels);

    parallelFor (heightPixels,
                 [&] (int row)
                 {
                     const auto yMM = (row + 0.5) * pixelHeightMM;
                     const auto gridY = (int) std::floor (yMM / cellMM);
                     const auto wy = cubicBSplineWeights ((float) (yMM / cellMM - gridY));
                     std::vector<float> heights ((size_t) grid.width), slopes ((size_t) grid.width);

                     for (int i = 0; i < 4; ++i)
                     {
                         const auto* nodes = grid.row (gridY - 1 + i);

                         for (size_t x = 0; x < heights.size(); ++x)
                         {
                             heights[x] += wy.value[i] * nodes[x];
                             slopes[x] += wy.slope[i] * nodes[x];
                         }
                     }

                     const LargeScaleNoise largeScale (seed, yMM, widthMM);
                     auto* out = shades.data() + (size_t) row * (size_t) widthPixels;

                     for (int column = 0; column < widthPixels; ++column)
                     {
                         const auto xMM = (column + 0.5) * pixelWidthMM;
                         const auto gridX = (int) std::floor (xMM / cellMM);
                         const auto wx = cubicBSplineWeights ((float) (xMM / cellMM - gridX));
                         const auto first = (size_t) (gridX - 1 - grid.x0);
                         float height = 0, slopeX = 0, slopeY = 0;

                         for (size_t i = 0; i < 4; ++i)
                         {
                             height += wx.value[i] * heights[first + i];
                             slopeX += wx.slope[i] * heights[first + i];
                             slopeY += wx.value[i] * slopes[first + i];
                         }

                         out[column] =
                             (0.45f * height - slopeFactor * (slopeX + slopeY)) * largeScale.getModulation (xMM);
                     }
                 });

    double sum = 0, squares = 0;

    for (auto shade : shades)
    {
        sum += shade;
        squares += (double) shade * shade;
    }

    const auto mean = sum / (double) shades.size();
    const auto deviation = std::sqrt (jmax (squares / (double) shades.size() - mean * mean, 1e-12));

    for (int row = 0; row < heightPixels; ++row)
        for (int column = 0; column < widthPixels; ++column)
        {
            const auto shade = shades[(size_t) row * (size_t) widthPixels + (size_t) column];
            const auto value = std::nearbyint ((shade - mean) * 36.7 / deviation + 128);
            pixels[(size_t) row * (size_t) lineStride + (size_t) column] = (uint8) jlimit (0.0, 255.0, value);
        }
}
