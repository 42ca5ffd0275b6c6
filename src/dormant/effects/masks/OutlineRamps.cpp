#include "dormant/effects/masks/OutlineRamps.h"

#include "dormant/effects/records/SxBevelCallback.h"
#include "dormant/effects/support/LineFilters.h"
#include "dormant/effects/support/Plane.h"

namespace
{
SxRef<SxImageAlphaByte> workingCopy (const SxImageAlphaByte& source, bool inverted)
{
    auto copy = SxImageAlphaByte::createCopy (&source);

    if (inverted)
        copy->invert();

    return copy;
}

/** For each pixel the number of rows to the nearest boundary pixel of its column, at most the limit. */
Plane<int> rowsToBoundary (const SxImageAlphaByte& mask, int limit)
{
    Plane<int> distances (mask.width, mask.height);
    std::vector<uint8> boundary ((size_t) mask.width);
    const auto rowAt = [&] (int y) { return mask.getRowPointer (jlimit (0, mask.height - 1, y)); };

    for (int y = 0; y < mask.height; ++y)
    {
        markMaskBoundaryRow (boundary.data(), { rowAt (y - 1), rowAt (y), rowAt (y + 1) }, mask.width);

        for (int x = 0; x < mask.width; ++x)
            pixelAt (distances, x, y) =
                boundary[(size_t) x] != 0 ? 0 : (y == 0 ? limit : jmin (limit, pixelAt (distances, x, y - 1) + 1));
    }

    for (int y = mask.height - 2; y >= 0; --y)
        for (int x = 0; x < mask.width; ++x)
            pixelAt (distances, x, y) = jmin (pixelAt (distances, x, y), pixelAt (distances, x, y + 1) + 1);

    return distances;
}

/** Raises the mask to a cone around each pixel of its boundary. */
void spreadCones (SxImageAlphaByte& mask, int radius)
{
    // The lower half of the cone, measured to the near side of a pixel.
    const int reach = jmin (radius, mask.width - 1);
    Plane<uint8> cone (2 * reach + 1, jmin (radius, mask.height - 1) + 1);

    forEachPosition (
        areaOf (nullptr, cone),
        [&] (int x, int y)
        {
            const auto gap = [] (int offset) { return offset == 0 ? 0 : std::abs (offset) - 0.5; };
            pixelAt (cone, x, y) = toByte (
                (1 - std::sqrt ((squared (gap (x - reach)) + squared (gap (y))) / squared ((double) radius))) * 255);
        });

    const auto distances = rowsToBoundary (mask, cone.height);

    const auto spreadColumn = [&] (int x, int y)
    {
        if (const int rows = pixelAt (distances, x, y); rows < cone.height)
        {
            const int left = jmax (0, x - reach), count = jmin (mask.width - 1, x + reach) - left + 1;
            auto* values = &pixelAt (mask, left, y);
            std::transform (values, values + count, &pixelAt (cone, left - x + reach, rows), values,
                            [] (uint8 a, uint8 b) { return jmax (a, b); });
        }
    };

    forEachPosition (areaOf (nullptr, mask), spreadColumn, 1 + reach / 8);
}

void applyProfile (uint8& value, SxBevelCallback& profile, int x, int y)
{
    value = toByte (profile.profile ((float) value / 255, (float) x, (float) y, 1) * 255);
}

void discFilter (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius, bool keepPolarity,
                 SxBevelCallback* profile, bool outsideOnly)
{
    if (radius <= 0 || source.getNumPixels() == 0)
        return dest.copyFrom (source);

    const auto spread = workingCopy (source, ! keepPolarity);
    spreadCones (*spread, radius);

    if (profile != nullptr)
        forEachPositionInOrder (areaOf (nullptr, *spread),
                                [&] (int x, int y) { applyProfile (pixelAt (*spread, x, y), *profile, x, y); });

    if (outsideOnly)
        spread->multiplyByMask (*workingCopy (source, keepPolarity));

    if (! keepPolarity)
        spread->invert();

    dest.copyFrom (*spread);
}

/** Turns a line of mask values into the squared distances, in radii and at most 1, to the places on it where they cross
    the threshold; 0 for values that do not lie above it. The line's ends are no crossings. */
struct CrossingDistances
{
    void operator() (const float* values, float* distances, int length) const
    {
        std::fill_n (distances, length, 1.0f);

        for (int step : { 1, -1 })
        {
            int outside = -1; // the last one passed

            for (int i = step > 0 ? 0 : length - 1; isPositiveAndBelow (i, length); i += step)
            {
                if (values[i] <= threshold)
                {
                    outside = i;
                    distances[i] = 0;
                }
                else if (const int k = std::abs (i - outside); outside >= 0 && k <= radius)
                {
                    const float in = values[outside + step], out = values[outside];
                    distances[i] =
                        jmin (distances[i],
                              ((in - threshold) * ofSteps (k) + (threshold - out) * ofSteps (k - 1)) / (in - out));
                }
            }
        }
    }

    float ofSteps (int steps) const { return squared ((float) steps / (float) radius); }

    int radius;
    float threshold;
};
}

void markMaskBoundaryRow (uint8* out, const std::array<const uint8*, 3>& rows, int count)
{
    const auto lowestAt = [&] (int x) { return jmin (rows[0][x], rows[1][x], rows[2][x]); };

    for (int x = 0; x < count; ++x)
        out[x] = rows[1][x] >= 128
                         && jmin (lowestAt (jmax (x - 1, 0)), lowestAt (x), lowestAt (jmin (x + 1, count - 1))) < 128
                     ? 255
                     : 0;
}

void SxImageAlphaByte::discFilterInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius,
                                       bool keepPolarity, SxBevelCallback* profile)
{
    discFilter (source, dest, radius, keepPolarity, profile, false);
}

void SxImageAlphaByte::outerDiscFilterInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius,
                                            bool keepPolarity, SxBevelCallback* profile)
{
    discFilter (source, dest, radius, keepPolarity, profile, true);
}

void SxImageAlphaByte::growInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius,
                                 SxBevelCallback* profile)
{
    if (radius <= 0)
        return dest.copyFrom (source);

    fractionalBoxBlurInto (source, dest, (float) radius);

    if (profile == nullptr)
        return dest.thresholdBand (1, 256, 255);

    forEachPositionInOrder (areaOf (nullptr, dest),
                            [&] (int x, int y)
                            {
                                if (auto& value = pixelAt (dest, x, y); value > 0 && value < 255)
                                    applyProfile (value, *profile, x, y);
                            });
}

void SxImageAlphaByte::distanceProfileInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int radius,
                                            bool invert, SxBevelCallback* profile, int threshold)
{
    if (radius <= 0)
        return dest.copyFrom (source);

    const auto working = workingCopy (source, invert);
    const CrossingDistances crossings { radius, (float) threshold };
    Plane<float> alongRows (source.width, source.height);
    pixelsOf (alongRows, *working).forEach ([] (float& out, uint8 in) { out = in; });

    auto distances = alongRows;
    filterRows (alongRows, crossings);
    filterColumns (distances, crossings);

    // Along the column itself the contour is known between pixels, and kept in whole levels; the nearest crossing may
    // also lie in any other row.
    forEachRow (0, source.height - 1, (int64) source.width * jmin (radius, source.height),
                [&] (int y)
                {
                    float* own = distances.getRowPointer (y);
                    std::transform (own, own + source.width, own,
                                    [] (float d) { return squared (toByte (255 * std::sqrt (d) + 0.5f) / 255.0f); });

                    for (int row = y - jmin (radius, y); row <= y + jmin (radius, source.height - 1 - y); ++row)
                        std::transform (own, own + source.width, alongRows.getRowPointer (row), own,
                                        [rise = crossings.ofSteps (row - y)] (float d, float across)
                                        { return jmin (d, across + rise); });
                });

    forEachPositionInOrder (
        areaOf (nullptr, source, dest),
        [&] (int x, int y)
        {
            if (pixelAt (*working, x, y) == 0)
                return;

            const float distance = std::sqrt (pixelAt (distances, x, y));
            const auto level = toByte (
                (profile != nullptr ? profile->profile (distance, (float) x, (float) y, 1) : distance) * 255 + 0.5f);
            pixelAt (dest, x, y) = invert ? 255 - level : level;
        });
}
