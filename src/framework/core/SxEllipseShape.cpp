#include "framework/core/SxEllipseShape.h"

#include "framework/core/QuadInverse.h"
#include "framework/core/SharedHelpers.h"

void SxEllipseShape::updateAngleCache()
{
    cosAngle = std::cos (angle);
    sinAngle = std::sin (angle);
    cosNegAngle = std::cos (-angle);
    sinNegAngle = std::sin (-angle);
    invRadiusX = 1.0 / radius.x;
    invRadiusY = 1.0 / radius.y;
}

void SxEllipseShape::mapFromUnit (SxPoint& p) const
{
    const double x = p.x * radius.x, y = p.y * radius.y;
    p.x = (float) (y * sinNegAngle + x * cosNegAngle + center.x);
    p.y = (float) (y * cosNegAngle - x * sinNegAngle + center.y);
}

void SxEllipseShape::mapToUnit (SxPoint& p) const
{
    const double x = p.x - center.x, y = p.y - center.y;
    p.x = (float) ((y * sinAngle + x * cosAngle) * invRadiusX);
    p.y = (float) ((y * cosAngle - x * sinAngle) * invRadiusY);
}

double SxEllipseShape::normalisedDistance (const SxPoint& p) const
{
    const auto x = (double) p.x - center.x, y = (double) p.y - center.y;
    return std::hypot ((x * cosAngle + y * sinAngle) / radius.x, (y * cosAngle - x * sinAngle) / radius.y);
}

bool SxEllipseShape::containsPoint (const SxPoint& p) const
{
    const auto t = (float) ((normalisedDistance (p) - inner) / (1.0 - inner));
    return 1.0f - minFloat (maxFloat (t, 0), 1) > 0;
}

float SxEllipseShape::radiusAtAngle (double a) const
{
    return vectorLength ({ (float) (std::cos (a) * radius.x), (float) (std::sin (a) * radius.y) });
}

SxPoint SxEllipseShape::pointAtAngle (double a) const
{
    SxPoint p ((float) std::cos (a), (float) std::sin (a));
    mapFromUnit (p);
    return p;
}

SxPoint SxEllipseShape::boxCorner (int index) const
{
    SxPoint p (index % 2 == 0 ? -1.0f : 1.0f, index < 2 ? -1.0f : 1.0f);
    mapFromUnit (p);
    return p;
}

SxRect SxEllipseShape::getPixelBounds() const
{
    return quadPixelBounds ({ boxCorner (0), boxCorner (1), boxCorner (2), boxCorner (3) });
}

SxPoint SxEllipseShape::getHandlePosition (int handle) const
{
    switch (handle)
    {
        case 0: return pointMidpoint (boxCorner (0), boxCorner (1));
        case 1: return pointMidpoint (boxCorner (3), boxCorner (1));
        case 2: return pointMidpoint (boxCorner (2), boxCorner (3));
        case 3: return pointMidpoint (boxCorner (2), boxCorner (0));
        default: return { 0, 0 };
    }
}

void SxEllipseShape::rescale (SxPoint newSize, SxPoint oldSize, int mode)
{
    center.scaleForFit (newSize, oldSize, mode);
    radius.scaleForFit (newSize, oldSize, mode);
}
