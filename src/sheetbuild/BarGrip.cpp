#include "sheetbuild/BarGrip.h"

namespace
{
constexpr double goodShare = 0.35; // of the bar's width that meets material
constexpr double step = 0.1;
constexpr int probes = 16;

/** The share of a cross-section of the bar that lies on material. */
double shareOnMaterial (const Polygons& material, Point<double> centre, Point<double> across)
{
    int inside = 0;

    for (int i = 0; i < probes; ++i)
    {
        const auto p = centre + across * ((i + 0.5) / probes - 0.5);
        bool odd = false;

        for (auto& polygon : material)
            for (size_t k = 0; k < polygon.size(); ++k)
            {
                const auto a = polygon[k], b = polygon[k + 1 < polygon.size() ? k + 1 : 0];

                if ((a.y <= p.y) != (b.y <= p.y) && a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y) < p.x)
                    odd = ! odd;
            }

        inside += odd;
    }

    return (double) inside / probes;
}
}

bool extendToFirmMaterial (Point<float>& end, Point<float> otherEnd, const PolygonClipper& material, double width)
{
    const auto from = end.toDouble();
    const auto length = from.getDistanceFrom (otherEnd.toDouble());

    if (! (length > 0.0001 && width > 0))
        return true;

    const auto reach = 2 * width + 1, window = reach + width;
    const auto outwards = (from - otherEnd.toDouble()) / length;
    const Point<double> across (-outwards.y * width, outwards.x * width);
    const auto local = material.clipAround ({ from.x, from.y }, window);
    double best = 0;

    for (double distance = 0; distance <= reach; distance += step)
    {
        const auto share = shareOnMaterial (local, from + outwards * (distance + 0.05), across);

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
