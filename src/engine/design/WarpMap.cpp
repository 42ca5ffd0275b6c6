#include "engine/design/WarpMap.h"

/** The distance d runs from the middle of the axis, 0, to its ends, 1. */
struct WarpMap::Smooth
{
    static constexpr int size = 2048;

    Smooth (float slopeAtEnds, float bandWidth)
        : k (slopeAtEnds)
        , bandStart (1 - jlimit (0.08f, 0.5f, bandWidth))
    {
        double sum = 0;

        for (int i = 0; i < size; ++i)
            sum += getProfile (getCentre (i));

        strength = (float) ((1 / k - 1) / (sum / size));
        double total = 0;

        for (int i = 0; i < size; ++i)
        {
            total += (getProfile (getCentre (i)) * strength + 1) * k / size;
            table[(size_t) i + 1] = (float) total;
        }

        for (auto& value : table)
            value /= (float) total;
    }

    static float getCentre (int i) { return ((float) i + 0.5f) / size; }

    /** Where the spare room goes: more and more towards the end band, and none within it. */
    float getProfile (float d) const
    {
        constexpr float fade = 0.12f;
        const auto fadeStart = bandStart - fade;

        if (d >= bandStart)
            return 0;

        return d <= fadeStart ? d : (std::cos ((d - fadeStart) * MathConstants<float>::pi / fade) + 1) * fadeStart / 2;
    }

    float getDistance (float d) const
    {
        if (d >= 1)
            return 1 + (d - 1) * k;

        const auto position = d * size;
        const auto i = (size_t) jmin ((int) position, size - 1);
        return table[i] + (table[i + 1] - table[i]) * (position - (float) i);
    }

    float getSlope (float d) const { return (1 + getProfile (jmin (1.0f, d)) * strength) * k; }

    const float k, bandStart;
    float strength = 0;
    std::array<float, size + 1> table {};
};

WarpMap WarpMap::makeWarpMap (float k, float band)
{
    WarpMap map;
    map.smooth = std::make_shared<Smooth> (k, band);
    return map;
}

WarpMap WarpMap::openingMap (float start, float size, float k)
{
    const auto from = jlimit (0.0f, 1.0f, start);
    const auto length = jlimit (from, 1.0f, start + size) - from;

    if (length >= 0.999f)
        return uniformMap (k);

    return { (1 - length * k) * from / (1 - length) - from * k, k };
}

size_t WarpMap::findSegment (float x) const
{
    size_t i = 0;

    while (i + 2 < points.size() && x >= points[i + 1].x)
        ++i;

    return i;
}

float WarpMap::apply (float x) const
{
    if (smooth != nullptr)
    {
        const auto distance = 0.5f * smooth->getDistance (std::abs (x - 0.5f) * 2);
        return x >= 0.5f ? 0.5f + distance : 0.5f - distance;
    }

    const auto from = points[findSegment (x)];
    return from.y + getSlope (x) * (x - from.x);
}

float WarpMap::getSlope (float x) const
{
    if (smooth != nullptr)
        return smooth->getSlope (std::abs (x - 0.5f) * 2);

    const auto i = findSegment (x);
    return (points[i + 1].y - points[i].y) / jmax (points[i + 1].x - points[i].x, 0.000001f);
}
