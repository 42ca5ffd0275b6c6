#include "framework/core/SxTransform.h"

#include "framework/core/Numbers.h"
#include "framework/core/SharedHelpers.h"

#include <clipper2/clipper.h>

SxTransform::SxTransform (const SxPoint& centre, double orientationToUse, const SxPoint& scaleToUse)
    : center (centre)
    , orientation (orientationToUse)
    , scale (scaleToUse)
{
}

void SxTransform::updateCorners()
{
    const auto c = std::cos (orientation), s = std::sin (orientation);

    for (int i = 0; i < 4; ++i)
    {
        const auto lu = (i < 2 ? -0.5 : 0.5) * scale.x, lv = (i % 2 == 0 ? -0.5 : 0.5) * scale.y;
        corners[i] = center;
        corners[i].x = (float) (center.x + lu * c + lv * s);
        corners[i].y = (float) (center.y - lu * s + lv * c);

        if (i != 2)
            corners[i].attr[3] = 0;
    }

    updateInverseMap (corners);
}

void SxTransform::rescale (SxPoint newSize, SxPoint oldSize, int mode)
{
    center.scaleForFit (newSize, oldSize, mode);
    scale.scaleForFit (newSize, oldSize, mode);
}

SxRect SxTransform::getPixelBounds() const { return quadPixelBounds (corners); }

void SxTransform::mapToLocal (SxPoint& p) const { inverseMap (p.x, p.y, p.x, p.y); }

void SxTransform::mapFromLocal (SxPoint& p) const { mapOntoQuad (corners, p); }

float SxTransform::coverageAt (float x, float y, bool feather) const
{
    float u, v;
    inverseMap (x, y, u, v);
    const auto hard = 0 <= u && u < 1 && 0 <= v && v < 1 ? 1.0f : 0.0f;

    if (! feather)
        return hard;

    const auto distanceOutside = [] (float t, float size) {
        return t < 0 ? minFloat (-t * size, 1) : t > 1 ? minFloat ((t - 1) * size, 1) : 0.0f;
    };

    const auto soft = (1 - distanceOutside (v, scale.y)) * (1 - distanceOutside (u, scale.x));
    return soft < 1 ? soft : hard;
}

bool SxTransform::contains (const SxPoint& p) const { return coverageAt (p.x, p.y, true) != 0; }

SxPoint SxTransform::getHandlePosition (int handle) const
{
    switch (handle)
    {
        case 4: return pointMidpoint (corners[0], corners[2]);
        case 5: return pointMidpoint (corners[1], corners[3]);
        case 6: return pointMidpoint (corners[0], corners[1]);
        case 7: return pointMidpoint (corners[2], corners[3]);
        default: return corners[handle];
    }
}

void SxTransform::moveHandle (int handle, const SxPoint& position, bool constrain, bool keepCentre,
                              const SxPoint& minimumSize)
{
    const auto c = (float) std::cos (orientation), s = (float) std::sin (orientation);
    const auto old = scale;

    // Which way the dragged side lies from the centre, in local coordinates; 0 for the axis that an edge leaves alone.
    const auto sideU = handle == 0 || handle == 1 || handle == 6 ? -1.0f : handle == 4 || handle == 5 ? 0.0f : 1.0f;
    const auto sideV = handle == 0 || handle == 2 || handle == 4 ? -1.0f : handle == 6 || handle == 7 ? 0.0f : 1.0f;

    const auto shifted = [&] (SxPoint p, float u, float v)
    {
        p.x += c * u + s * v;
        p.y += -s * u + c * v;
        return p;
    };

    const auto isCorner = handle < 4;
    const auto anchor = isCorner ? corners[3 - handle] : shifted (center, -sideU * old.x / 2, -sideV * old.y / 2);
    const auto x = position.x - anchor.x, y = position.y - anchor.y;

    if (sideU != 0)
        scale.x = maxFloat (sideU * (c * x - s * y), minimumSize.x);

    if (sideV != 0)
        scale.y = maxFloat (sideV * (s * x + c * y), minimumSize.y);

    if (constrain && isCorner)
    {
        const auto aspect = old.x / old.y;

        if (std::abs (scale.x) > std::abs (scale.y * aspect))
            scale.y = std::abs (scale.x / aspect) * (scale.y < 0 ? -1.0f : 1.0f);
        else
            scale.x = std::abs (scale.y * aspect) * (scale.x < 0 ? -1.0f : 1.0f);
    }

    if (constrain && ! isCorner)
    {
        // Both edges move, so the centre stays.
        scale.x += scale.x - old.x;
        scale.y += scale.y - old.y;
    }
    else if (! (isCorner && keepCentre))
    {
        center = shifted (center, sideU * (scale.x - old.x) / 2, sideV * (scale.y - old.y) / 2);
    }
}

SxSegment SxTransform::getEdge (int edge) const
{
    switch (edge)
    {
        case 0: return { corners[0], corners[1] };
        case 1: return { corners[1], corners[3] };
        case 2: return { corners[3], corners[2] };
        case 3: return { corners[2], corners[0] };
        default: return {};
    }
}

void SxTransform::remapBetween (SxTransform newFrame, SxTransform oldFrame)
{
    SxPoint moved[4];

    for (int i = 0; i < 4; ++i)
    {
        moved[i] = corners[i];
        oldFrame.mapToLocal (moved[i]);
        newFrame.mapFromLocal (moved[i]);
    }

    scale = { SxSegment (moved[1], moved[0]).distanceToSegment ({ moved[3], moved[2] }),
              SxSegment (moved[1], moved[3]).distanceToSegment ({ moved[0], moved[2] }) };
    center = pointMidpoint (moved[0], moved[3]);

    // The longer axis gives the more exact angle.
    const auto wide = scale.x > scale.y;
    const auto middle = pointMidpoint (moved[0], moved[wide ? 1 : 2]);
    const auto angle = std::atan2 (center.x - middle.x, center.y - middle.y);
    orientation = wide ? angle - MathConstants<float>::halfPi : angle;
    updateCorners();
}

bool SxTransform::intersectsRect (const SxRect& rect) const
{
    for (auto& corner : corners)
        if (rect.containsInclusive (corner))
            return true;

    const SxPoint topLeft (rect.left, rect.top), bottomLeft (rect.left, rect.bottom), topRight (rect.right, rect.top),
        bottomRight (rect.right, rect.bottom);

    if (contains (topLeft) && contains (bottomLeft) && contains (topRight) && contains (bottomRight))
        return true;

    SxPoint crossing;

    for (int i = 0; i < 4; ++i)
        if (rect.intersectSegment (getEdge (i), crossing))
            return true;

    return false;
}

bool SxTransform::overlaps (const SxTransform& other) const
{
    const auto covers = [] (const SxTransform& outer, const SxTransform& inner)
    { return std::all_of (inner.corners, inner.corners + 4, [&] (auto& corner) { return outer.contains (corner); }); };

    return covers (*this, other) || covers (other, *this) || ! intersectionBounds (other).isUnset();
}

SxRect SxTransform::intersectionBounds (const SxTransform& other) const
{
    const auto contour = [] (const SxTransform& quad)
    {
        // Beyond this the clipper throws; a damaged placement may lie anywhere.
        const auto within = [] (float value) { return jlimit (-1.0e9, 1.0e9, finiteOr (value, 0)); };
        Clipper2Lib::PathD path;

        for (auto i : { 0, 1, 3, 2 })
            path.emplace_back (within (quad.corners[i].x), within (quad.corners[i].y));

        return Clipper2Lib::PathsD { path };
    };

    const auto common = Clipper2Lib::Intersect (contour (*this), contour (other), Clipper2Lib::FillRule::NonZero, 4);
    auto bounds = kUnsetRect;

    if (! common.empty())
        for (auto& p : common.front())
            bounds.expandToInclude ({ (float) p.x, (float) p.y });

    return bounds;
}
