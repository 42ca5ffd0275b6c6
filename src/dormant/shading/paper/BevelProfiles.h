#pragma once

#include "dormant/effects/noise/SxFractalNoise.h"
#include "dormant/effects/records/SxBevelCallback.h"

/** Covers all that the ramp reaches. */
class SxBevelStraight : public SxBevelCallback
{
public:
    float profile (float value, float, float, float) override { return value > 0 ? 1.0f : 0.0f; }
};

/** Covers what the ramp lifts above a noise, which makes a torn edge. */
template <class Passes>
class SxBevelRip : public SxBevelCallback
{
public:
    SxBevelRip (int seed, float tearScale)
        : noise (seed)
        , noiseScale (tearScale)
    {
    }

    float profile (float value, float x, float y, float scale) override
    {
        if (value >= 1 || value <= 0)
            return toUnit (value);

        const auto inNoise = [&] (float position) { return position / scale / (12 * noiseScale) + 100; };
        return Passes() (value, noise.sample (inNoise (x), inNoise (y))) ? 1.0f : 0.0f;
    }

    SxFractalNoise noise;
    float noiseScale; // the tears are about 12 times as many pixels long
};

using SxBevelRipInside = SxBevelRip<std::greater<float>>;
using SxBevelRipOutside = SxBevelRip<std::greater_equal<float>>;
