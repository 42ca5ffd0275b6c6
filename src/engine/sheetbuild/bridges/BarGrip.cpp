#include "engine/sheetbuild/bridges/BarGrip.h"

namespace
{
constexpr double step = 0.1;
constexpr int probes = 16;

/** The share of a cross-section of the bar that lies on material. */
double shareOnMaterial (const EdgeTree& material, Point<double> centre, Point<double> across)
{
    int inside = 0;

    for (int i = 0; i < probes; ++i)
    {
        const auto p = centre + across * ((i + 0.5) / probes - 0.5);
        inside += material.contains ({ p.x, p.y });
    }

    return (double) inside / probes;
}
}

bool extendToFirmMaterial (Point<float>& end, Point<float> otherEnd, const EdgeTree& material, double width,
                           double goodShare)
{
    const auto from = end.toDouble();
    const auto length = from.getDistanceFrom (otherEnd.toDouble());

    if (! (length > 0.0001 && width > 0))
        return true;

    const auto reach = 2 * width + 1;
    const auto outwards = (from - otherEnd.toDouble()) / length;
    const Point<double> across (-outwards.y * width, outwards.x * width);
    double best = 0;

    for (double distance = 0; distance <= reach; distance += step)
    {
        const auto share = shareOnMaterial (material, from + outwards * (distance + 0.05), across);

        if (share > best + 0.05)
        {
            best = share;
            end = (from + outwards * distance).toFloat();
        }

        if (best >= goodShare)
            return true;
    }

    return false;
}
