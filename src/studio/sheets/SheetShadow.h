#pragma once

#include "framework/core/SxRect.h"
#include "framework/image/SxImageRgbaBytes.h"

/** The shadow that a sheet casts on what lies below it. Its blurred outline is kept as long as outline and blur stay.
    All lengths are pixels of the target. */
class SheetShadow
{
public:
    struct Look
    {
        double opacity = 0;
        Point<double> blur; // standard deviation
        Point<double> offset;
    };

    /** Makes the shadow ready for targets of that size; false when there is none to be seen. */
    bool prepare (Rectangle<int> target, const Path& outline, const Look&);

    /** Darkens the target's opaque pixels, or with overlay lays the shadow over everything in it. Several threads may
       do so at once. */
    void lay (SxImageRgbaBytes& target, const SxRect& clip, bool overlay) const;

    void clear() { mask = {}; }

private:
    void drawMask();

    int strength = 0; // 0 to 255
    Point<double> offset;

    Image mask;        // as large as the target, and the margin around it
    Point<int> margin; // for what reaches into the target from outside
    Rectangle<int> targetArea;
    Path maskOutline;
    Point<double> maskBlur;
};
