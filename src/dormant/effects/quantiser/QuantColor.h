#pragma once

#include "dormant/effects/support/Bytes.h"

/** A colour inside the quantiser: 0 to 1, on the curve of a QuantGammaTable, multiplied by alpha. */
struct QuantColor
{
    std::array<float, 4> getChannels() const { return { a, r, g, b }; }

    float a = 0, r = 0, g = 0, b = 0;
};

/** Sums combine (squared gap on black, squared gap on white) over red, green and blue. */
template <class Combine>
float sumOfColourGaps (const QuantColor& p, const QuantColor& q, Combine combine)
{
    const double alphaGap = (double) q.a - p.a;
    const auto channel = [&] (double gap) { return combine (squared (gap), squared (gap + alphaGap)); };
    return (float) (channel ((double) p.r - q.r) + channel ((double) p.g - q.g) + channel ((double) p.b - q.b));
}

/** The squared distance of the two laid on black, plus that of the two laid on white. */
inline float colourDifference (const QuantColor& p, const QuantColor& q)
{
    return sumOfColourGaps (p, q, std::plus<double>());
}

struct QuantGammaTable
{
    /** A pixel has red in its lowest byte, then green, blue and alpha. */
    QuantColor convert (uint32 pixel) const
    {
        const float alpha = (float) (pixel >> 24) / 255;
        return { alpha, alpha * values[pixel & 255], alpha * values[pixel >> 8 & 255],
                 alpha * values[pixel >> 16 & 255] };
    }

    std::array<float, 256> values;
};

inline QuantGammaTable buildQuantGammaTable (double gamma)
{
    QuantGammaTable table;

    for (size_t i = 0; i < table.values.size(); ++i)
        table.values[i] = (float) std::pow ((double) i / 255, 0.5499 / gamma);

    return table;
}
