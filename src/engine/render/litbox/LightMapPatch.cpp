#include "engine/render/litbox/LightMapPatch.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr int paddingRings = 6;

/** The four texels around a point. */
struct Footprint
{
    Footprint (const LightMapPatch& patch, const Vec3& point)
    {
        const auto offset = point - patch.origin;
        const auto u = std::clamp (dot (offset, patch.uAxis) / patch.texel - 0.5, 0.0, patch.columns - 1.0);
        const auto v = std::clamp (dot (offset, patch.vAxis) / patch.texel - 0.5, 0.0, patch.rows - 1.0);
        const auto column = jmin ((int) u, patch.columns - 2), row = jmin ((int) v, patch.rows - 2);
        upper = patch.indexOf (column, row);
        lower = patch.indexOf (column, row + 1);
        across = u - column;
        down = v - row;
    }

    Rgb read (const LightMapPatch::Buffer& b) const
    {
        return bilinear (b[upper].get(), b[upper + 1].get(), b[lower].get(), b[lower + 1].get(), across, down);
    }

    size_t upper, lower;
    double across, down;
};

/** The weighted mean of those of a texel's 3 x 3 neighbours that count; false when none does. */
template <typename WeightAt>
bool averageAround (const LightMapPatch& patch, const LightMapPatch::Buffer& buffer, const std::vector<uint8>& counts,
                    int column, int row, WeightAt weightAt, StoredRgb& mean)
{
    Rgb sum;
    double weights = 0;

    for (int y = jmax (row - 1, 0); y <= jmin (row + 1, patch.rows - 1); ++y)
        for (int x = jmax (column - 1, 0); x <= jmin (column + 1, patch.columns - 1); ++x)
            if (counts[patch.indexOf (x, y)] != 0)
            {
                const double weight = weightAt (x - column, y - row);
                sum += buffer[patch.indexOf (x, y)].get() * weight;
                weights += weight;
            }

    if (weights > 0)
        mean = sum / weights;

    return weights > 0;
}
}

void LightMapPatch::allocate (double lengthU, double lengthV)
{
    columns = jmax ((int) std::ceil (lengthU / texel), 2);
    rows = jmax ((int) std::ceil (lengthV / texel), 2);
    coverage.assign ((size_t) columns * (size_t) rows, 1);
    direct = indirect = scratch = Buffer (coverage.size());
}

double LightMapPatch::getDistanceToEdge (const Vec3& point) const
{
    const auto u = dot (point - origin, uAxis), v = dot (point - origin, vAxis);
    return std::min (std::min (u, columns * texel - u), std::min (v, rows * texel - v));
}

Rgb LightMapPatch::sample (const Buffer& buffer, const Vec3& point) const
{
    return Footprint (*this, point).read (buffer);
}

Rgb LightMapPatch::sampleAllLight (const Vec3& point) const
{
    const Footprint footprint (*this, point);
    return footprint.read (direct) + footprint.read (indirect);
}

void LightMapPatch::padEdges (Buffer& buffer) const
{
    const auto evenly = [] (int, int) { return 1; };
    auto filled = coverage;

    for (int ring = 0; ring < paddingRings; ++ring)
    {
        const auto before = filled;

        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                if (const auto i = indexOf (column, row); before[i] == 0)
                    filled[i] = averageAround (*this, buffer, before, column, row, evenly, buffer[i]);

        if (filled == before)
            return;
    }
}

void LightMapPatch::tentSmooth (Buffer& buffer) const
{
    const auto tent = [] (int dx, int dy) { return (2 - std::abs (dx)) * (2 - std::abs (dy)); };
    const auto before = buffer;

    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            if (const auto i = indexOf (column, row); coverage[i] != 0)
                averageAround (*this, before, coverage, column, row, tent, buffer[i]);
}
}
