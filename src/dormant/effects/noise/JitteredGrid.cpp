#include "dormant/effects/noise/JitteredGrid.h"

#include "dormant/effects/noise/NoiseGenerator.h"

std::vector<SxPoint> jitteredGridPoints (int width, int height, int spacing, int seed)
{
    if (spacing < 1)
        return {};

    setNoiseSeed (seed);
    const auto jittered = [step = (float) spacing] (int node)
    { return std::trunc (noiseRandomFloat() * step - step / 2 + step * (float) node); };
    std::vector<SxPoint> points;

    for (int row = 0; row < height / spacing + 2; ++row)
    {
        for (int column = 0; column < width / spacing + 2; ++column)
        {
            const float x = jittered (column);
            points.emplace_back (x, jittered (row));
        }
    }

    return points;
}
