#pragma once

#include "engine/render/basics/Vec3.h"
#include "engine/render/basics/Workers.h"

namespace KelvaneAssemblyRender
{
/** A stretch of one row, short enough that nobody waits long for its end. */
struct PixelRun
{
    int row, begin, end;
    StoredRgb* pixels; // of the whole row
};

/** A picture in linear light; black at first. */
struct RenderBuffer
{
    RenderBuffer (int pixelsAcross, int pixelsDown)
        : width (pixelsAcross)
        , height (pixelsDown)
        , pixels ((size_t) width * (size_t) height)
    {
    }

    StoredRgb* getRow (int y) { return pixels.data() + (size_t) y * (size_t) width; }
    Rgb at (int x, int y) const { return pixels[(size_t) y * (size_t) width + (size_t) x].get(); }

    /** Has every pixel filled, on several threads. */
    void fill (const Workers&, const std::function<void (const PixelRun&)>&);

    int width, height;
    std::vector<StoredRgb> pixels;
};

/** The mean of 2 x radius + 1 pixels each way; beyond its edges the picture goes on with its last pixel. */
void boxBlur (RenderBuffer&, int radius, const Workers&);

/** Three box blurs, which come close to a bell curve. */
RenderBuffer blurred (RenderBuffer, int radius, const Workers&);
}
