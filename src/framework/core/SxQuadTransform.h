#pragma once

#include "framework/core/QuadInverse.h"

/** A quad given by four free corners, with a map to local coordinates that run from (0, 0) to localSize. Call
    updateInverse after setCorner. */
class SxQuadTransform : public QuadInverse
{
public:
    SxQuadTransform() = default;

    /** Corners in the order top left, bottom left, top right, bottom right. */
    SxQuadTransform (const SxPoint& corner0, const SxPoint& corner1, const SxPoint& corner2, const SxPoint& corner3);
    virtual ~SxQuadTransform() = default;

    virtual void updateInverse();
    virtual SxPoint getCentre() const;
    virtual SxPoint getCorner (int index) const;
    virtual void setCorner (int index, const SxPoint&);

    void mapToLocal (SxPoint&) const;
    void mapFromLocal (SxPoint&) const;

    /** For quads that are not turned: compares with the edges of the upright rectangle. */
    bool containsAxisAligned (const SxPoint&) const;

    SxPoint corners[4];
    SxPoint localSize { 1.0f, 1.0f };
};
