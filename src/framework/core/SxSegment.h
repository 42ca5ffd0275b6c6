#pragma once

#include "framework/core/SxPoint.h"

class SxPropertySet;
struct SxRect;

/** A line segment. Its direction values are a cache that only updateDirection refreshes: call it after moving an end
    and before using them. */
class SxSegment
{
public:
    SxSegment() = default;
    SxSegment (const SxPoint& first, const SxPoint& second)
        : mPt1 (first)
        , mPt2 (second)
    {
    }
    SxSegment (const SxSegment&) = default;
    SxSegment& operator= (const SxSegment&) = default;
    virtual ~SxSegment() = default;

    /** Stores and reads the coordinates of both ends; a missing key leaves the segment as it is. */
    virtual void save (SxPropertySet& parent, String key) const;
    virtual void load (const SxPropertySet& parent, String key);

    /** Crosses both segments in whole numbers: coordinates are cut to integers, touching counts, parallel never. */
    bool intersect (const SxSegment& other, SxPoint& crossing) const;

    float distanceToPoint (const SxPoint&) const;

    /** 0 when they cross, at most 65535. */
    float distanceToSegment (const SxSegment& other) const;

    /** Moves the second end by 0.01 in each axis in which both ends agree, then refreshes the direction values. */
    void updateDirection();

    SxPoint mPt1, mPt2;
    double dx = 0, dy = 0, length = 0, dirX = 0, dirY = 0, invLength = 0;

    //==================================================================================================================
    // Folds of paper. These bodies lie in dormant/shading: whoever calls one links that folder.

    /** Moves both ends along the line onto the border; false when the middle lies outside. */
    bool extendToRect (const SxRect&);

    /** The point of the border nearest to that point of the segment, tried step by step, which lies deepest inside. */
    SxPoint nearestBorderPoint (const SxRect&, float step) const;
};
