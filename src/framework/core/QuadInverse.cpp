#include "framework/core/QuadInverse.h"

#include "framework/core/SxRect.h"

void projectOntoEdgeFrame (SxPoint& p, const SxPoint& origin, const SxPoint& reference)
{
    const auto edgeX = (double) reference.x - origin.x, edgeY = (double) reference.y - origin.y;
    const auto x = (double) p.x - origin.x, y = (double) p.y - origin.y;
    const auto squared = edgeX * edgeX + edgeY * edgeY;
    p.x = (float) ((x * edgeX + y * edgeY) / squared);
    p.y = (float) ((y * edgeX - x * edgeY) / squared);
}

void QuadInverse::updateInverseMap (const SxPoint (&corners)[4])
{
    origin = corners[0];
    const auto edgeX = (double) corners[2].x - origin.x, edgeY = (double) corners[2].y - origin.y;
    const auto inverseLength = 1.0 / std::sqrt (edgeX * edgeX + edgeY * edgeY);
    invEdgeLength = (float) inverseLength;
    edgeCos = (float) (edgeX * inverseLength);
    edgeSin = (float) (edgeY * inverseLength);

    auto s = corners[1], t = corners[3];
    projectOntoEdgeFrame (s, corners[0], corners[2]);
    projectOntoEdgeFrame (t, corners[0], corners[2]);

    const auto inverseV = 1.0f / s.y, q = t.y * inverseV;
    skewU = -s.x;
    perspU = (t.x - s.x * q - 1.0f) / q;
    perspV = q - 1.0f;
    invEdgeLengthV = invEdgeLength * inverseV;
}

void mapOntoQuad (const SxPoint (&corners)[4], SxPoint& uv)
{
    const auto between = [] (float from, float to, float t) { return from + (to - from) * t; };
    const auto leftX = between (corners[0].x, corners[1].x, uv.y), leftY = between (corners[0].y, corners[1].y, uv.y);
    const auto rightX = between (corners[2].x, corners[3].x, uv.y), rightY = between (corners[2].y, corners[3].y, uv.y);
    uv.y = between (leftY, rightY, uv.x);
    uv.x = between (leftX, rightX, uv.x);
}

SxRect quadPixelBounds (const SxPoint (&corners)[4])
{
    const auto& first = corners[0];
    SxRect r (first.x < 50000.0f ? std::trunc (first.x) : 50000.0f,
              first.y < 50000.0f ? std::trunc (first.y) : 50000.0f, first.x > 0 ? std::trunc (first.x) : 0,
              first.y > 0 ? std::trunc (first.y) : 0);

    for (int i = 1; i < 4; ++i)
        r.expandToInclude ({ std::trunc (corners[i].x), std::trunc (corners[i].y) });

    return { r.left, r.top, r.right - 1, r.bottom - 1 };
}
