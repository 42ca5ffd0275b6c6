#include "dormant/effects/records/SxBezierSegment.h"

SxPoint SxBezierSegment::getPointAt (double t) const
{
    auto point = p2;
    point.x = (float) (((ax * t + bx) * t + cx) * t + p0.x);
    point.y = (float) (((ay * t + by) * t + cy) * t + p0.y);
    return point;
}

SxBezierSegment& initBezierSegment (SxBezierSegment& segment, const SxPoint& p0, const SxPoint& p1, const SxPoint& p2,
                                    const SxPoint& p3)
{
    const auto coefficients = [] (double v0, double v1, double v2, double v3)
    {
        const double c = 3 * (v1 - v0), b = 3 * (v2 - v1) - c;
        return std::array { v3 - v0 - c - b, b, c };
    };

    const auto x = coefficients (p0.x, p1.x, p2.x, p3.x), y = coefficients (p0.y, p1.y, p2.y, p3.y);
    return segment = { p0, p1, p2, p3, x[0], x[1], x[2], y[0], y[1], y[2] };
}
