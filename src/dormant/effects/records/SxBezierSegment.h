#pragma once

#include "framework/core/SxPoint.h"

/** One cubic piece from p0 to p3, with its polynomials: x (t) = ax t^3 + bx t^2 + cx t + p0.x, and y alike. */
struct SxBezierSegment
{
    /** With the attributes of p2. */
    SxPoint getPointAt (double t) const;

    SxPoint p0, p1, p2, p3;
    double ax = 0, bx = 0, cx = 0, ay = 0, by = 0, cy = 0;
};

SxBezierSegment& initBezierSegment (SxBezierSegment& segment, const SxPoint& p0, const SxPoint& p1, const SxPoint& p2,
                                    const SxPoint& p3);
