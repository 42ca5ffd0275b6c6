#include "framework/core/SxQuadTransform.h"

SxQuadTransform::SxQuadTransform (const SxPoint& corner0, const SxPoint& corner1, const SxPoint& corner2,
                                  const SxPoint& corner3)
    : corners { corner0, corner1, corner2, corner3 }
{
    updateInverseMap (corners);
}

void SxQuadTransform::updateInverse() { updateInverseMap (corners); }

SxPoint SxQuadTransform::getCentre() const
{
    auto centre = corners[0];
    centre.x = (corners[0].x + corners[1].x + corners[2].x + corners[3].x) * 0.25f;
    centre.y = (corners[0].y + corners[1].y + corners[2].y + corners[3].y) * 0.25f;
    return centre;
}

SxPoint SxQuadTransform::getCorner (int index) const { return corners[index]; }

void SxQuadTransform::setCorner (int index, const SxPoint& p) { corners[index] = p; }

void SxQuadTransform::mapToLocal (SxPoint& p) const
{
    inverseMap (p.x, p.y, p.x, p.y);
    p.x *= localSize.x;
    p.y *= localSize.y;
}

void SxQuadTransform::mapFromLocal (SxPoint& p) const
{
    p.x /= localSize.x;
    p.y /= localSize.y;
    mapOntoQuad (corners, p);
}

bool SxQuadTransform::containsAxisAligned (const SxPoint& p) const
{
    return corners[0].x <= p.x && p.x <= corners[2].x && corners[0].y <= p.y && p.y <= corners[3].y;
}
