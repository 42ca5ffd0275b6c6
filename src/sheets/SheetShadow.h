#pragma once

#include "core/SxRect.h"
#include "image/SxImageRgbaBytes.h"

/** The shadow that a sheet casts on what lies below it. Blurring is what takes time, so the blurred mask is kept as
    long as outline and blur stay, apart from its moved copy. All lengths are pixels of the target. */
class SheetShadow
{
public:
    struct Look
    {
        double opacity = 0;
        Point<double> blur; // standard deviation
        Point<double> offset;
    };

    /** Darkens the target's opaque pixels, or with overlay lays the shadow over everything in it. */
    void draw (SxImageRgbaBytes& target, const SxRect& clip, const Path& outline, const Look&, bool overlay);

    void clear();

private:
    void updateBlurredMask (Rectangle<int> target, const Path& outline, Point<double> blur);
    void updateMovedMask (Point<double> offset);

    Rectangle<int> targetArea;
    Path maskOutline;
    Point<double> maskBlur;
    Image blurredMask;
    AffineTransform maskToTarget;

    Point<double> maskOffset;
    Image movedMask; // as large as the target
};
