#pragma once

#include "dormant/effects/support/PixelLoops.h"

/** A dab laid with its middle on a point of a raster. */
struct DabStamp
{
    DabStamp (const SxImageAlphaByte& dabToUse, const SxPoint& point, const PixelArea& limit)
        : dab (dabToUse)
        , left (toInt (point.x - (float) dab.width / 2))
        , top (toInt (point.y - (float) dab.height / 2))
        , area { jmax (left, limit.left), jmax (top, limit.top), jmin (left + dab.width - 1, limit.right),
                 jmin (top + dab.height - 1, limit.bottom) }
    {
    }

    /** Calls stamp (x, y, dab byte) row by row for the raster's pixels under bytes other than 0. */
    template <class Stamp>
    void forEachCovered (Stamp&& stamp) const
    {
        forEachPositionInOrder (area,
                                [&] (int x, int y)
                                {
                                    if (const int value = pixelAt (dab, x - left, y - top); value != 0)
                                        stamp (x, y, value);
                                });
    }

    const SxImageAlphaByte& dab;
    const int left, top;
    PixelArea area;
};
