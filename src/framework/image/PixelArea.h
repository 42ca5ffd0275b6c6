#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/SxRect.h"
#include "framework/image/PixelArithmetic.h"

/** The whole pixels that a rectangle covers, first and last included; empty when the last lies before the first. */
struct PixelArea
{
    int left = 0, top = 0, right = -1, bottom = -1;

    static PixelArea whole (int width, int height) { return { 0, 0, width - 1, height - 1 }; }

    static PixelArea of (const SxRect& rect)
    {
        return { toInt (rect.left), toInt (rect.top), toInt (std::floor (rect.right)),
                 toInt (std::floor (rect.bottom)) };
    }

    /** The rectangle, or the whole of that size without one; never beyond that size. */
    static PixelArea of (const SxRect* rect, int width, int height)
    {
        return rect == nullptr ? whole (width, height) : of (*rect).within (width, height);
    }

    /** The same, where an unset rectangle, too, stands for the whole. */
    static PixelArea ofSet (const SxRect* rect, int width, int height)
    {
        return of (rect == nullptr || rect->isUnset() ? nullptr : rect, width, height);
    }

    PixelArea within (int width, int height) const
    {
        return { jmax (left, 0), jmax (top, 0), jmin (right, width - 1), jmin (bottom, height - 1) };
    }

    int getWidth() const { return jmax (0, right - left + 1); }
    int getHeight() const { return jmax (0, bottom - top + 1); }
    bool isEmpty() const { return right < left || bottom < top; }
};

/** The rectangle that covers a picture of that size. */
inline SxRect wholeRect (int width, int height) { return { 0.0f, 0.0f, (float) (width - 1), (float) (height - 1) }; }

/** A copy of the rectangle moved into a picture of that size, as SxRect::clipTo does. */
inline SxRect clippedRect (SxRect rect, int width, int height)
{
    rect.clipTo (wholeRect (width, height));
    return rect;
}

/** Calls work (y) for the rows top to bottom, on all cores when there is enough to do. */
template <class Work>
void forEachRow (int top, int bottom, int64_t pixelsPerRow, Work&& work)
{
    const int rows = bottom - top + 1;

    if (rows <= 0)
        return;

    constexpr int64_t pixelsPerBand = 1 << 17;
    const int bands = (int) jlimit<int64_t> (1, rows, rows * pixelsPerRow / pixelsPerBand);

    const auto runBand = [&] (int band)
    {
        const int end = top + (int) ((int64_t) rows * (band + 1) / bands);

        for (int y = top + (int) ((int64_t) rows * band / bands); y < end; ++y)
            work (y);
    };

    if (bands == 1)
        runBand (0);
    else
        parallelFor (bands, runBand);
}
