#include "dormant/effects/noise/NoiseGenerator.h"

namespace
{
thread_local Random generator { 0 };
thread_local bool noiseSeeded = false;

float nextFloat() { return jmin (generator.nextFloat(), 0.9999999f); }
}

void setNoiseSeed (int seed)
{
    generator.setSeed (seed);
    noiseSeeded = true;
}

float noiseRandomFloat()
{
    if (! std::exchange (noiseSeeded, true))
        generator.setSeedRandomly();

    return nextFloat();
}

float hashedRandomFloat (int x, int y)
{
    const auto u = (uint32) x, v = (uint32) y;
    generator.setSeed (((u + 18862) * (u + 4660)) ^ ((v + 60138) * (v + 43981)));
    return nextFloat();
}
