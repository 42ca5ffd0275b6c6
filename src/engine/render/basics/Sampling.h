#pragma once

#include "engine/render/basics/Hashes.h"

namespace KelvaneAssemblyRender
{
/** Two numbers from 0 to below 1 that choose a point of a lens, a light or the sky. */
struct SamplePair
{
    double a = 0.5, b = 0.5;
};

/** The cosine and the sine of a share of a full turn, which is not negative. */
Point<double> unitCircle (double turns);

/** A point of a disc, evenly spread, as an offset from its middle. */
inline Vec3 discOffset (const Tangents& axes, double radius, SamplePair sample)
{
    const auto point = unitCircle (sample.b) * (radius * std::sqrt (sample.a));
    return axes.u * point.x + axes.v * point.y;
}

/** A direction away from a surface, the likelier the more light from there would count. */
inline Vec3 cosineDirection (const Vec3& normal, const Tangents& tangents, SamplePair sample)
{
    return safeNormalize (discOffset (tangents, 1, sample) + normal * std::sqrt (std::max (1 - sample.a, 0.0)));
}

inline Vec3 cosineDirection (const Vec3& normal, SamplePair sample)
{
    return cosineDirection (normal, orthonormalBasis (normal), sample);
}

/** A round light so far away that only its direction matters. */
struct DistantLight
{
    DistantLight() = default;

    DistantLight (const Vec3& towardsLight, double radiusAtDistanceOne, const Rgb& light)
        : direction (towardsLight)
        , axes (orthonormalBasis (towardsLight))
        , radius (radiusAtDistanceOne)
        , colour (light)
    {
    }

    Vec3 sampleDirection (SamplePair sample) const
    {
        return safeNormalize (direction + discOffset (axes, radius, sample));
    }

    Vec3 direction;
    Tangents axes;
    double radius = 0;
    Rgb colour;
};

/** The n x n samples of a pixel. Each has a place in the pixel and five pairs of numbers; every pair is spread evenly
    over the samples, in an order of its own so that no two go together, and shifted differently in each pixel. */
class PixelSampler
{
public:
    static constexpr int numPairs = 5;

    explicit PixelSampler (int samplesPerAxis);

    using Shifts = std::array<SamplePair, numPairs>;

    /** The mean of what a function gives for each sample of a pixel; it asks this object for the sample's numbers. */
    template <typename Shade>
    Rgb average (const Shifts& pixelShifts, Shade shade)
    {
        shifts = pixelShifts;
        Rgb sum;

        for (index = 0; index < (int) samples.size(); ++index)
            sum += shade();

        return sum / count;
    }

    /** The same, with shifts drawn from the pixel's hash. */
    template <typename Shade>
    Rgb average (uint32 pixelHash, Shade shade)
    {
        hash = pixelHash;
        return average (drawShifts (pixelHash), shade);
    }

    int getSampleIndex() const { return index; }
    uint32 getPixelHash() const { return hash; }

    /** From the pixel's top left corner. */
    Point<double> getPlaceInPixel() const { return samples[(size_t) index].place; }

    SamplePair operator[] (int pair) const
    {
        const auto& stratum = samples[(size_t) index].strata[(size_t) pair];
        const auto& shift = shifts[(size_t) pair];
        return { (shift.a + stratum.a) / count, frac (stratum.b + shift.b) };
    }

private:
    struct Sample
    {
        Point<double> place;
        std::array<SamplePair, numPairs> strata; // an index and its radical inverse
    };

    static Shifts drawShifts (uint32 pixelHash);

    std::vector<Sample> samples;
    Shifts shifts;
    double count;
    uint32 hash = 0;
    int index = 0;
};
}
