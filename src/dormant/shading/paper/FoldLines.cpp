#include "dormant/effects/support/Bytes.h"
#include "framework/core/SxRect.h"
#include "framework/core/SxSegment.h"

namespace
{
SxPoint movedOntoBorder (SxPoint point, const SxRect& rect)
{
    clampPointToRect (point, rect);
    const SxPoint feet[] = {
        { point.x, rect.top }, { point.x, rect.bottom }, { rect.left, point.y }, { rect.right, point.y }
    };
    return *std::min_element (std::begin (feet), std::end (feet),
                              [&] (auto& a, auto& b) { return pointDistance (a, point) < pointDistance (b, point); });
}
}

bool SxSegment::extendToRect (const SxRect& rect)
{
    const auto middle = pointMidpoint (mPt1, mPt2);

    if (! rect.containsInclusive (middle))
        return false;

    auto line = *this;
    line.updateDirection();
    const double reach = jmax (5000.0f, rect.right - rect.left + rect.bottom - rect.top);

    const auto extend = [&] (SxPoint& end, double distance)
    {
        const SxPoint far ((float) (middle.x + line.dirX * distance), (float) (middle.y + line.dirY * distance));
        SxPoint crossing;
        const bool crosses = rect.intersectSegment ({ middle, far }, crossing);

        if (crosses)
            end = crossing;

        return crosses;
    };

    extend (mPt1, -reach);
    return extend (mPt2, reach);
}

SxPoint SxSegment::nearestBorderPoint (const SxRect& rect, float step) const
{
    // Ends come from documents, and may lie anywhere.
    constexpr int mostSteps = 1 << 20;
    const float whole = pointDistance (mPt1, mPt2);
    step = jmax (step, whole / mostSteps);

    auto nearest = mPt1;
    float deepest = -1;

    for (int i = 0; i < mostSteps && (float) i * step < whole; ++i)
    {
        const float share = (float) i * step / whole;
        const SxPoint point (jmap (share, mPt1.x, mPt2.x), jmap (share, mPt1.y, mPt2.y));
        const auto foot = movedOntoBorder (point, rect);

        if (const float depth = pointDistance (point, foot); depth > deepest)
        {
            deepest = depth;
            nearest = foot;
        }
    }

    return nearest;
}
