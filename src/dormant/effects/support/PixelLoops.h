#pragma once

#include "dormant/effects/support/Bytes.h"
#include "framework/image/PixelArea.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/image/VectorCode.h"

#include <optional>

// The loops that the filters share. A raster is anything with width, height and getRowPointer.

/** The part of the rectangle that lies in all the rasters; null or unset stands for everything. */
template <class... Rasters>
PixelArea areaOf (const SxRect* rect, const Rasters&... rasters)
{
    return PixelArea::ofSet (rect, std::min ({ rasters.width... }), std::min ({ rasters.height... }));
}

/** Calls work (x, y) for every pixel of the area, on all cores when there is enough to do.
    @param cost  how many plain pixel operations one call is worth */
template <class Work>
void forEachPosition (const PixelArea& area, Work&& work, int64 cost = 1)
{
    forEachRow (area.top, area.bottom, area.getWidth() * cost,
                [&] (int y)
                {
                    for (int x = area.left; x <= area.right; ++x)
                        work (x, y);
                });
}

/** The same row by row on this thread, for work that counts, draws random numbers or writes elsewhere. */
template <class Work>
void forEachPositionInOrder (const PixelArea& area, Work&& work)
{
    for (int y = area.top; y <= area.bottom; ++y)
        for (int x = area.left; x <= area.right; ++x)
            work (x, y);
}

/** Walks several rasters side by side as far as all of them reach, and hands a function their pixels at each place:

        pixelsOf (dest, source).within (rect).forEach ([] (SxRgbaPixel& out, SxRgbaPixel in) { ... });
*/
template <class... Rasters>
class PixelWalk
{
public:
    explicit PixelWalk (Rasters&... toWalk)
        : rasters (toWalk...)
        , area (areaOf (nullptr, toWalk...))
    {
    }

    PixelWalk& within (const SxRect* rect)
    {
        area = std::apply ([rect] (auto&... all) { return areaOf (rect, all...); }, rasters);
        return *this;
    }

    /** On all cores when there is enough to do. */
    template <class Work>
    void forEach (Work work) const
    {
        forEachRun ([&work] (int count, auto*... pixels) { walkRun (work, count, pixels...); });
    }

    /** The same as vector code, for work that is arithmetic alone: see blendRows. */
    template <class Blend>
    void blend (Blend work) const
    {
        forEachRun ([&work] (int count, auto*... pixels) { blendRows (work, count, pixels...); });
    }

    /** For a blend whose chain is too long for the processor to overlap: each step in turn goes over a short run. The
        steps get one more pixel in front, in which they hand on a result. */
    template <class... Steps>
    void blendInSteps (Steps... steps) const
    {
        forEachRun (
            [&] (int count, auto*... pixels)
            {
                constexpr int runLength = 512;
                SxRgbaPixel handedOn[runLength];

                for (int first = 0; first < count; first += runLength)
                {
                    const auto take = [&] (auto step)
                    { blendRows (step, jmin (runLength, count - first), handedOn, (pixels + first)...); };
                    (take (steps), ...);
                }
            });
    }

    /** Like forEach with whole rows: work (count, the first pixel of each raster). */
    template <class Work>
    void forEachRun (Work&& work) const
    {
        if (! area.isEmpty())
            forEachRow (area.top, area.bottom, area.getWidth(), [&] (int y) { handOverRow (y, work); });
    }

    /** Row by row on this thread. */
    template <class Work>
    void inOrder (Work work) const
    {
        for (int y = area.top; y <= area.bottom && ! area.isEmpty(); ++y)
            handOverRow (y, [&work] (int count, auto*... pixels) { walkRun (work, count, pixels...); });
    }

private:
    template <class Work>
    void handOverRow (int y, Work&& work) const
    {
        std::apply ([&] (auto&... all) { work (area.getWidth(), (all.getRowPointer (y) + area.left)...); }, rasters);
    }

    // The function comes by value: the compiler then knows that writing a pixel leaves what it holds alone.
    template <class Work, class... Pixels>
    static void walkRun (Work work, int count, Pixels*... pixels)
    {
        for (int i = 0; i < count; ++i)
            work (pixels[i]...);
    }

    std::tuple<Rasters&...> rasters;
    PixelArea area;
};

template <class... Rasters>
PixelWalk<Rasters...> pixelsOf (Rasters&... rasters)
{
    return PixelWalk<Rasters...> (rasters...);
}

template <class Raster>
auto& pixelAt (Raster& raster, int x, int y)
{
    return raster.getRowPointer (y)[x];
}

/** Outside the raster the nearest pixel of its border. */
template <class Raster>
auto clampedPixel (const Raster& raster, int x, int y)
{
    return pixelAt (raster, jlimit (0, raster.width - 1, x), jlimit (0, raster.height - 1, y));
}

/** The factor that carries a size meant for 1024 pixels over to this raster. */
template <class Raster>
float sizeScale (const Raster& raster)
{
    return (float) jmax (raster.width, raster.height) / 1024;
}

inline void copyPixels (const SxImageAlphaByte& source, SxImageAlphaByte& dest) { dest.copyFrom (source); }
inline void copyPixels (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest) { dest.copyPixelsFrom (source); }

/** Colours, or a mask's bytes, through a table. */
template <class Raster>
void applyTable (const ByteTable& table, const Raster& source, Raster& dest, const SxRect* rect = nullptr)
{
    pixelsOf (dest, source).within (rect).forEach ([&table] (auto& out, auto in) { out = lookUp (table, in); });
}

/** A filter's source as it was at the start: the source itself, or a copy when the destination would overwrite it. */
template <class Raster>
class Unchanged
{
public:
    Unchanged (const Raster& source, const Raster& dest)
        : raster (&source)
    {
        if (source.pixels != dest.pixels)
            return;

        raster = &copy.emplace (source.width, source.height);
        std::copy_n (source.pixels, source.getNumPixels(), copy->pixels);
    }

    const Raster& operator*() const { return *raster; }
    const Raster* operator->() const { return raster; }

private:
    const Raster* raster;
    std::optional<Raster> copy;

    JUCE_DECLARE_NON_COPYABLE (Unchanged)
};
