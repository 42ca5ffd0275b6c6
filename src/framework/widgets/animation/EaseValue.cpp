#include "framework/widgets/animation/EaseValue.h"

#include <cmath>
#include <iterator>

static constexpr float pi = 3.14159265358979f;
static constexpr float overshoot = 1.70158f;
static constexpr float overshootBothWays = 2.5949094f;

float easeSineIn (float t, float b, float c, float d) { return b + c - c * std::cos (t / d * pi / 2); }
float easeSineOut (float t, float b, float c, float d) { return b + c * std::sin (t / d * pi / 2); }
float easeSineInOut (float t, float b, float c, float d) { return b - c / 2 * (std::cos (pi * t / d) - 1); }

float easeQuadIn (float t, float b, float c, float d)
{
    const auto u = t / d;
    return b + c * u * u;
}

float easeQuadOut (float t, float b, float c, float d)
{
    const auto u = t / d;
    return b - c * u * (u - 2);
}

float easeQuadInOut (float t, float b, float c, float d)
{
    const auto u = t / (d / 2);
    const auto v = u - 1;
    return u < 1 ? b + c / 2 * u * u : b - c / 2 * (v * (v - 2) - 1);
}

float easeCircIn (float t, float b, float c, float d)
{
    const auto u = t / d;
    return b - c * (std::sqrt (1 - u * u) - 1);
}

float easeCircOut (float t, float b, float c, float d)
{
    const auto u = t / d - 1;
    return b + c * std::sqrt (1 - u * u);
}

float easeCircInOut (float t, float b, float c, float d)
{
    const auto u = t / (d / 2);
    const auto v = u - 2;
    return u < 1 ? b - c / 2 * (std::sqrt (1 - u * u) - 1) : b + c / 2 * (std::sqrt (1 - v * v) + 1);
}

float easeBackIn (float t, float b, float c, float d)
{
    const auto u = t / d, s = overshoot;
    return b + c * u * u * ((s + 1) * u - s);
}

float easeBackOut (float t, float b, float c, float d)
{
    const auto u = t / d - 1, s = overshoot;
    return b + c * (u * u * ((s + 1) * u + s) + 1);
}

float easeBackInOut (float t, float b, float c, float d)
{
    const auto u = t / (d / 2), s = overshootBothWays;
    const auto v = u - 2;
    return u < 1 ? b + c / 2 * u * u * ((s + 1) * u - s) : b + c / 2 * (v * v * ((s + 1) * v + s) + 2);
}

float easeElasticIn (float t, float b, float c, float d)
{
    if (t == 0)
        return b;

    if (t / d == 1)
        return b + c;

    const auto p = 0.3f * d, u = t / d - 1;
    return b - c * std::pow (2.0f, 10 * u) * std::sin ((u * d - p / 4) * 2 * pi / p);
}

float easeElasticOut (float t, float b, float c, float d)
{
    if (t == 0)
        return b;

    if (t / d == 1)
        return b + c;

    const auto p = 0.3f * d, u = t / d;
    return b + c + c * std::pow (2.0f, -10 * u) * std::sin ((u * d - p / 4) * 2 * pi / p);
}

float easeElasticInOut (float t, float b, float c, float d)
{
    if (t == 0)
        return b;

    if (t / (d / 2) == 2)
        return b + c;

    const auto p = 0.45f * d, u = t / (d / 2) - 1;
    const auto wave = std::sin ((u * d - p / 4) * 2 * pi / p);
    return u < 0 ? b - c / 2 * std::pow (2.0f, 10 * u) * wave : b + c + c / 2 * std::pow (2.0f, -10 * u) * wave;
}

float easeBounceIn (float t, float b, float c, float d) { return b + c - easeBounceOut (d - t, 0, c, d); }

float easeBounceOut (float t, float b, float c, float d)
{
    const auto u = t / d;
    const auto arc = [&] (float centre, float height)
    { return b + c * (7.5625f * (u - centre) * (u - centre) + height); };

    if (u < 1 / 2.75f)
        return arc (0, 0);

    if (u < 2 / 2.75f)
        return arc (1.5f / 2.75f, 0.75f);

    if (u < 2.5f / 2.75f)
        return arc (2.25f / 2.75f, 0.9375f);

    return arc (2.625f / 2.75f, 0.984375f);
}

float easeBounceInOut (float t, float b, float c, float d)
{
    if (t < d / 2)
        return b + (c - easeBounceOut (d - 2 * t, 0, c, d)) / 2;

    return b + c / 2 + easeBounceOut (2 * t - d, 0, c, d) / 2;
}

float easeValue (int easingType, float t, float b, float c, float d)
{
    static constexpr float (*curves[]) (float, float, float, float) = {
        easeSineIn,    easeSineOut,    easeSineInOut,    easeQuadIn,   easeQuadOut,   easeQuadInOut,
        easeCircIn,    easeCircOut,    easeCircInOut,    easeBackIn,   easeBackOut,   easeBackInOut,
        easeElasticIn, easeElasticOut, easeElasticInOut, easeBounceIn, easeBounceOut, easeBounceInOut
    };

    if (easingType < 0 || easingType >= (int) std::size (curves))
        return 0;

    return curves[easingType](t, b, c, d);
}
