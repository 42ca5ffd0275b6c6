#pragma once

#include "dormant/effects/support/Plane.h"
#include "framework/core/SxPoint.h"

class SxBrush;

/** One line drawn with the warp brush. */
struct SxDisplacementStroke
{
    enum Mode
    {
        restore,
        push,
        bloat,
        pinch,
        twirlOneWay,
        twirlOtherWay
    };

    std::vector<SxPoint> points;
    float size = 10; // the dab's diameter
    int mode = push;
    float strength = 1;
};

/** For each pixel of a warped picture, how far from it the source is read. */
class SxDisplacementField : public Plane<Point<float>>
{
public:
    using Plane::Plane;

    void stampStrokes (const std::vector<SxDisplacementStroke>& strokes);
    void stampStroke (const SxDisplacementStroke& stroke);

    /** A push goes from the previous point to this one. Unknown modes do nothing. */
    void stampDab (const SxPoint& point, const SxPoint& previous, float amount, SxBrush& brush, int mode);
};
