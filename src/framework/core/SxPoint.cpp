#include "framework/core/SxPoint.h"

#include "framework/core/SharedHelpers.h"
#include "framework/core/SxRect.h"

void SxPoint::scaleForFit (const SxPoint& targetSize, const SxPoint& sourceSize, int mode)
{
    const auto ratioX = targetSize.x / sourceSize.x, ratioY = targetSize.y / sourceSize.y;

    if (mode == 1)
    {
        x *= ratioX;
        y *= ratioY;
    }
    else if (mode == 2 || mode == 3)
    {
        const auto ratio = mode == 2 ? maxFloat (ratioX, ratioY) : minFloat (ratioX, ratioY);
        x *= ratio;
        y *= ratio;
    }
    else if (mode == 4)
    {
        const auto ratio = minFloat (ratioX, ratioY);
        x = (targetSize.x - sourceSize.x * ratio) * 0.5f + ratio * x;
        y = (targetSize.y - sourceSize.y * ratio) * 0.5f + ratio * y;
    }
}

bool isZeroPoint (const SxPoint& p) { return p.x == 0 && p.y == 0; }

void clampPointToRect (SxPoint& p, const SxRect& r)
{
    p.x = minFloat (maxFloat (p.x, r.left), r.right);
    p.y = minFloat (maxFloat (p.y, r.top), r.bottom);
}

float pointDistance (const SxPoint& a, const SxPoint& b) { return std::sqrt (pointDistanceSquared (a, b)); }

float pointDistanceSquared (const SxPoint& a, const SxPoint& b) { return square (b.y - a.y) + square (b.x - a.x); }

SxPoint pointMidpoint (const SxPoint& a, const SxPoint& b) { return { (a.x + b.x) * 0.5f, (a.y + b.y) * 0.5f }; }

float pointLineDistance (const SxPoint& p, const SxPoint& a, const SxPoint& b)
{
    return std::abs ((p.x - a.x) * (b.y - a.y) - (p.y - a.y) * (b.x - a.x)) / pointDistance (a, b);
}

float vectorLength (const SxPoint& v) { return std::sqrt (v.x * v.x + v.y * v.y); }

SxPoint perpendicular (const SxPoint& v, bool flag) { return flag ? SxPoint (v.y, -v.x) : SxPoint (-v.y, v.x); }

void rotatePoint (SxPoint& p, float angle) { rotatePointAround (p, angle, {}); }

void rotatePointAround (SxPoint& p, float angle, const SxPoint& centre)
{
    const auto c = std::cos (angle), s = std::sin (angle), x = p.x - centre.x, y = p.y - centre.y;
    p.x = x * c - y * s + centre.x;
    p.y = y * c + x * s + centre.y;
}

void normaliseVector3 (float& x, float& y, float& z)
{
    const auto factor = 1.0f / std::sqrt (x * x + y * y + z * z);
    x *= factor;
    y *= factor;
    z *= factor;
}

void randomPointOnRectBorder (const SxRect& r, SxPoint& result)
{
    const auto side = (int) (randomUnitFloat() * 4);

    // Advances the generator as the saved random pictures expect.
    while ((int) (randomUnitFloat() * 4) == side)
    {
    }

    const auto width = (float) (int) (r.right - r.left + 1), height = (float) (int) (r.bottom - r.top + 1);

    switch (side)
    {
        case 0: result.x = randomUnitFloat() * width, result.y = 0; break;
        case 1: result.x = width, result.y = randomUnitFloat() * height; break;
        case 2: result.x = randomUnitFloat() * width, result.y = height; break;
        default: result.x = 0, result.y = randomUnitFloat() * height; break;
    }
}

bool polygonProjectionsOverlap (const std::vector<SxPoint>& a, const std::vector<SxPoint>& b)
{
    for (auto* polygon : { &a, &b })
    {
        for (size_t j = 0; j < polygon->size(); ++j)
        {
            const auto &from = (*polygon)[j], &to = (*polygon)[(j + 1) % polygon->size()];
            const auto edgeX = (double) to.x - from.x, edgeY = (double) to.y - from.y;

            const auto extent = [&] (const std::vector<SxPoint>& points)
            {
                auto lowest = 655350.0, highest = -655350.0;

                for (auto& p : points)
                {
                    const auto value = p.y * edgeX + p.x * edgeY;
                    lowest = minDouble (value, lowest);
                    highest = maxDouble (value, highest);
                }

                return std::make_pair (lowest, highest);
            };

            const auto extentA = extent (a), extentB = extent (b);

            if (extentB.first > extentA.second || extentA.first > extentB.second)
                return false;
        }
    }

    return true;
}
