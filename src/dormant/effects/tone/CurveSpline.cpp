#include "dormant/effects/tone/CurveSpline.h"

std::vector<float> computeCurveSplineDerivatives (const std::vector<SxPoint>& points)
{
    const size_t count = points.size();

    if (count < 2)
        return {};

    // A tridiagonal system whose first and last rows say that the curve is straight at its ends.
    std::vector<float> diagonal (count, 1), above (count), values (count);

    for (size_t i = 1; i + 1 < count; ++i)
    {
        const auto &previous = points[i - 1], &point = points[i], &next = points[i + 1];
        const float factor = (point.x - previous.x) / 6 / diagonal[i - 1];
        above[i] = (next.x - point.x) / 6;
        diagonal[i] = (next.x - previous.x) / 3 - factor * above[i - 1];
        values[i] = (next.y - point.y) / (next.x - point.x) - (point.y - previous.y) / (point.x - previous.x)
                    - factor * values[i - 1];
    }

    for (size_t i = count - 2; i > 0; --i)
        values[i] = (values[i] - above[i] * values[i + 1]) / diagonal[i];

    return values;
}

void insertCurvePoint (std::vector<SxPoint>& points, int index, const SxPoint& point)
{
    points.insert (points.begin() + jlimit (0, (int) points.size(), index), point);
}
