#pragma once

#include "framework/core/SxRect.h"

/** Replaces p by its position in the frame of the edge from origin to reference: reference itself becomes (1, 0). */
void projectOntoEdgeFrame (SxPoint& p, const SxPoint& origin, const SxPoint& reference);

/** Everything about a quad that its inverse map needs, computed once so that mapping a pixel costs a few products and
   two divisions. Corners in this order: (u, v) = (0, 0), (0, 1), (1, 0), (1, 1). */
struct QuadInverse
{
    void updateInverseMap (const SxPoint (&corners)[4]);

    /** Canvas position to (u, v). Exact for parallelograms. */
    void inverseMap (float x, float y, float& u, float& v) const
    {
        const auto dx = x - origin.x, dy = y - origin.y;
        const auto b = (edgeCos * dy - edgeSin * dx) * invEdgeLengthV;
        const auto a = (edgeCos * dx + edgeSin * dy) * invEdgeLength + skewU * b;
        u = a / (perspU * b + 1.0f);
        v = b / (perspV * a + 1.0f);
    }

    float skewU = 0, perspU = 0, perspV = 0;
    SxPoint origin;
    float invEdgeLength = 0, edgeCos = 0, edgeSin = 0, invEdgeLengthV = 0;
};

/** The other way: interpolates between the corners. */
void mapOntoQuad (const SxPoint (&corners)[4], SxPoint& uv);

/** Whole numbers that cover the quad and never start right of or below 0 there; right and bottom are inclusive. */
SxRect quadPixelBounds (const SxPoint (&corners)[4]);
