#include "dormant/effects/records/SxBezierCurve.h"
#include "dormant/effects/support/Bytes.h"
#include "framework/core/InterpolationKernels.h"
#include "framework/core/SxRect.h"

namespace
{
template <class Change>
void changeAllPoints (SxBezierCurve& curve, Change&& change)
{
    for (auto& node : curve.nodes)
        for (auto* point : { &node.mAnchor, &node.mHandle1, &node.mHandle2 })
            change (*point);
}
}

void SxBezierCurve::splitIntoPolylines (std::vector<std::vector<SxPoint>>& lines, float pieceLength, float steps) const
{
    if (nodes.size() < (Closed ? 1u : 2u))
        return;

    const double step = steps > 0 ? 1.0 / steps : 1.0;
    std::vector<SxPoint> line;
    float walked = 0;

    for (size_t i = 0; i < (size_t) getNumSegments(); ++i)
    {
        const auto &from = nodes[i], &to = nodes[(i + 1) % nodes.size()];
        SxBezierSegment segment;
        initBezierSegment (segment, from.mAnchor, from.mHandle2, to.mHandle1, to.mAnchor);

        for (double t = 0; t <= 1 + 0.1 * step; t += step)
        {
            auto sample = segment.getPointAt (t);
            std::copy_n (from.mAnchor.attr, 4, sample.attr);
            walked += line.empty() ? 0 : pointDistance (line.back(), sample);
            line.push_back (sample);

            if (walked > pieceLength)
            {
                lines.push_back (std::exchange (line, { sample }));
                walked = 0;
            }
        }
    }
}

void SxBezierCurve::resampleThroughAnchors (std::vector<SxPoint>& points, float samplesPerSpan) const
{
    const float samples = jmax (1.0f, samplesPerSpan);
    const int last = (int) nodes.size() - 1;
    const auto anchor = [&] (int index) { return nodes[(size_t) jlimit (0, last, index)].mAnchor; };

    for (int span = 0; span < last; ++span)
        for (int i = 0; i <= toInt (std::ceil (samples)); ++i)
            interpolatePointsSmooth (points.emplace_back(), anchor (span - 1), anchor (span), anchor (span + 1),
                                     anchor (span + 2), jmin (1.0f, (float) i / samples));
}

SxPoint SxBezierCurve::getBoundsCentre() const
{
    auto bounds = kUnsetRect;

    for (auto& node : nodes)
    {
        bounds.expandToInclude (node.mAnchor);

        if (&node != &nodes.front())
            bounds.expandToInclude (node.mHandle1);

        if (&node != &nodes.back())
            bounds.expandToInclude (node.mHandle2);
    }

    return { (bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2 };
}

void SxBezierCurve::translate (const SxPoint& offset)
{
    changeAllPoints (*this,
                     [&] (SxPoint& point)
                     {
                         point.x += offset.x;
                         point.y += offset.y;
                     });
}

void SxBezierCurve::rotateAndScale (double angleRadians, const SxPoint& centre, float scale)
{
    changeAllPoints (*this,
                     [centre, c = std::cos (angleRadians) * scale, s = std::sin (angleRadians) * scale] (SxPoint& point)
                     {
                         const double x = point.x - centre.x, y = point.y - centre.y;
                         point = { (float) (centre.x + x * c - y * s), (float) (centre.y + x * s + y * c) };
                     });
}
