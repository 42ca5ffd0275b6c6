#pragma once

#include "framework/core/toolkit.h"

struct SxRect;

/** A point on the canvas (y grows downwards), or a size (x is the width, y the height), with four attributes that
    polylines and strokes give a meaning. */
struct SxPoint
{
    constexpr SxPoint() = default;
    constexpr SxPoint (float xToUse, float yToUse)
        : x (xToUse)
        , y (yToUse)
    {
    }

    /** Carries this position or size from a canvas of one size to another; the attributes stay.
        @param mode  1: each axis by its own ratio, 2: both by the larger one, 3: both by the smaller one (sizes),
                     4: by the smaller one and centred in the space left over (positions) */
    void scaleForFit (const SxPoint& targetSize, const SxPoint& sourceSize, int mode);

    float x = 0, y = 0;
    float attr[4] = { 1.0f, 0, 0, 0 };
};

// Points that are made from coordinates alone have the attributes 1, 0, 0, 0. Angles are radians.

bool isZeroPoint (const SxPoint&);
void clampPointToRect (SxPoint&, const SxRect&);
float pointDistance (const SxPoint& a, const SxPoint& b);
float pointDistanceSquared (const SxPoint& a, const SxPoint& b);
SxPoint pointMidpoint (const SxPoint& a, const SxPoint& b);

/** Distance from p to the endless line through a and b. */
float pointLineDistance (const SxPoint& p, const SxPoint& a, const SxPoint& b);
float vectorLength (const SxPoint&);

/** (y, -x) when the flag is set, else (-y, x). */
SxPoint perpendicular (const SxPoint&, bool flag);
void rotatePoint (SxPoint&, float angle);
void rotatePointAround (SxPoint&, float angle, const SxPoint& centre);
void normaliseVector3 (float& x, float& y, float& z);

/** A random point on the border, relative to the rectangle's top left corner. */
void randomPointOnRectBorder (const SxRect&, SxPoint& result);

/** Whether no edge of either polygon separates the two by the projection y * edge.x + x * edge.y. */
bool polygonProjectionsOverlap (const std::vector<SxPoint>& a, const std::vector<SxPoint>& b);
