#pragma once

// Under the sanitizers no loop becomes vector code, which is no fault.
#pragma clang diagnostic ignored "-Wpass-failed"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/VectorCode.h"

/** The loop of the blends: like PixelWalk::forEach, but only the first picture is written, which lets the compiler work
    on many pixels at once.

        blendInto (dest, base, mask).within (rect).by ([] (SxRgbaPixel& d, SxRgbaPixel b, uint8 m) { ... });
*/
template <class... Others>
class BlendLoop
{
public:
    BlendLoop (SxImageRgbaBytes& dest, const Others&... others)
        : walk (dest, others...)
    {
    }

    BlendLoop& within (const SxRect* rect)
    {
        walk.within (rect);
        return *this;
    }

    template <class Blend>
    void by (Blend blend) const
    {
        walk.forEachRun ([&blend] (int count, auto*... pixels) { blendRow (blend, count, pixels...); });
    }

    /** For a blend that finds its rows itself. */
    template <class Blend, class... Pixels>
    static void blendRow (Blend blend, int count, Pixels*... pixels)
    {
        runAsVectorCode ([=] { blendRun (blend, count, pixels...); });
    }

private:
    static SxRgbaPixel read (const SxRgbaPixel& pixel) { return SxRgbaPixel (loadWord (pixel)); }
    static uint8 read (uint8 value) { return value; }

    template <class Blend, class... Pixels>
    [[gnu::always_inline, gnu::flatten]] static void blendRun (Blend blend, int count, SxRgbaPixel* dest,
                                                               const Pixels*... others)
    {
        // An input that is the destination is read at the place that is written, and nowhere else. The width is
        // that of several registers: a blend is one long chain, and the processor overlaps chains that stand together.
#pragma clang loop vectorize(assume_safety) vectorize_width(32)
        for (int i = 0; i < count; ++i)
        {
            auto pixel = read (dest[i]);
            blend (pixel, read (others[i])...);
            storeWord (dest[i], pixel.getPacked());
        }
    }

    PixelWalk<SxImageRgbaBytes, const Others...> walk;
};

template <class... Others>
BlendLoop<Others...> blendInto (SxImageRgbaBytes& dest, const Others&... others)
{
    return { dest, others... };
}
