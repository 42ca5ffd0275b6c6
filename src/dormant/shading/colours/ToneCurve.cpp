#include "dormant/shading/colours/ToneCurve.h"

#include "dormant/effects/support/Bytes.h"
#include "dormant/effects/tone/CurveSpline.h"

namespace
{
/** Completes the points and returns the spline's second derivatives. */
std::vector<float> prepareSpline (std::vector<SxPoint>& points)
{
    if (points.empty())
        points = { { 0, 0 }, { 1, 1 } };

    if (points.front().x > 0)
        insertCurvePoint (points, 0, { 0, points.front().y });

    if (points.back().x < 1)
        points.emplace_back (1.0f, points.back().y);

    points.erase (
        std::unique (points.begin(), points.end(), [] (auto& kept, auto& next) { return ! (next.x > kept.x); }),
        points.end());
    return computeCurveSplineDerivatives (points);
}

float splineAt (float x, const std::vector<SxPoint>& points, const std::vector<float>& bends)
{
    constexpr double slack = 0.001; // of a step: an x that is a step's end but for rounding stays there

    for (size_t i = 0; i + 1 < points.size(); ++i)
    {
        const auto &from = points[i], &to = points[i + 1];

        if (! (from.x <= x && x <= to.x))
            continue;

        const double span = (double) to.x - from.x;
        const double t = jmin (1.0, std::ceil (((double) x - from.x) * 255 - slack) / 255 / span), rest = 1 - t;
        const double bulge =
            ((t * t * t - t) * bends[i + 1] + (rest * rest * rest - rest) * bends[i]) * span * span / 6;
        return toUnit ((float) (bulge + to.y * t + from.y * rest));
    }

    return toUnit (points.back().y);
}
}

float evaluateToneCurve (float x, std::vector<SxPoint>& points)
{
    const auto bends = prepareSpline (points);
    return splineAt (x, points, bends);
}

float evaluateFourPointToneCurve (float x, const SxPoint& p0, const SxPoint& p1, const SxPoint& p2, const SxPoint& p3)
{
    std::vector points { p0, p1, p2, p3 };
    return evaluateToneCurve (x, points);
}

std::vector<int> buildToneCurveTable (std::vector<SxPoint>& points)
{
    for (auto& point : points)
        point.x = toUnit (point.x);

    const auto bends = prepareSpline (points);
    const auto table = makeByteTable ([&] (int level) { return splineAt ((float) level / 255, points, bends) * 255; });
    return { table.begin(), table.end() };
}
