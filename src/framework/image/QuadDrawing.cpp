// Pictures and masks drawn through a placed quad. (u, v) are the quad's local coordinates, 0 to 1 inside.

#include "framework/core/SxTransform.h"
#include "framework/image/Compositing.h"
#include "framework/image/PixelArea.h"
#include "framework/image/ResampleMode.h"

namespace
{
/** The quad's bounds with a margin for the soft edge, inside the destination and the clip rectangle. */
template <class Raster>
PixelArea getDrawnArea (SxTransform& quad, const Raster& dest, const SxRect* clip)
{
    quad.updateCorners();
    auto bounds = quad.getPixelBounds();

    if (! bounds.isUnset())
        bounds = { bounds.left - 2, bounds.top - 2, bounds.right + 2, bounds.bottom + 2 };

    bounds.clipTo (wholeRect (dest.width, dest.height));

    if (clip != nullptr)
        bounds.clipTo (*clip);

    return PixelArea::of (bounds).within (dest.width, dest.height);
}

bool isInside (const SxPoint& local) { return local.x >= 0 && local.x < 1 && local.y >= 0 && local.y < 1; }

SxPoint toLocal (const SxTransform& quad, int x, int y)
{
    SxPoint p ((float) x, (float) y);
    quad.mapToLocal (p);
    return p;
}

/** Calls draw (pixel, x, y, local) for the pixels that lie in the quad. The soft edge lies outside, so feathering
    changes none of them. */
template <class Raster, class Draw>
void drawInside (SxTransform& quad, Raster& dest, const SxRect* clip, Draw&& draw)
{
    const auto area = getDrawnArea (quad, dest, clip);

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    auto* row = dest.getRowPointer (y);

                    for (int x = area.left; x <= area.right; ++x)
                        if (const auto local = toLocal (quad, x, y); isInside (local))
                            draw (row[x], x, y, local);
                });
}

uint8 scaledByte (float factor, uint8 value) { return (uint8) (factor * (float) value); }

/** The mask's value at a place in the quad, with the opacity. */
uint8 readMask (const SxImageAlphaByte& mask, const SxPoint& local, bool bilinear, float opacity)
{
    uint8 value = 0;
    mask.sample (value, (float) mask.width * local.x, (float) mask.height * local.y, bilinear ? 1 : 0);
    return opacity != 1.0f ? scaledByte (opacity, value) : value;
}

void unite (uint8& dest, int value) { dest = (uint8) (dest + (255 - dest) * value / 255); }
}

void SxTransform::drawImage (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* clip, bool,
                             bool bilinear, float opacity)
{
    if (source.getNumPixels() == 0)
        return;

    drawInside (*this, dest, clip,
                [&] (SxRgbaPixel& pixel, int, int, const SxPoint& local)
                {
                    const float sourceX = (float) source.width * local.x, sourceY = (float) source.height * local.y;
                    auto over = bilinear ? source.sample (sourceX, sourceY, ResampleMode::bilinear)
                                         : source.getPixel ((int) sourceX, (int) sourceY);

                    if (opacity != 1.0f)
                        over.alpha = scaledByte (opacity, over.alpha);

                    blendPixelOver (pixel, over);
                });
}

void SxTransform::drawImageClipped (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, SxTransform sourceTransform,
                                    const SxRect* clip, bool)
{
    sourceTransform.updateCorners();

    drawInside (*this, dest, clip,
                [&] (SxRgbaPixel& pixel, int x, int y, const SxPoint&)
                {
                    const auto local = toLocal (sourceTransform, x, y);

                    if (! isInside (local))
                        return;

                    blendPixelOver (pixel, source.getPixel ((int) ((float) source.width * local.x),
                                                            (int) ((float) source.height * local.y)));
                });
}

void SxTransform::drawMask (SxImageAlphaByte& dest, const SxImageAlphaByte& source, const SxRect* clip, bool,
                            bool bilinear, float opacity)
{
    if (source.getNumPixels() == 0)
        return;

    drawInside (*this, dest, clip,
                [&] (uint8& byte, int, int, const SxPoint& local)
                { unite (byte, readMask (source, local, bilinear, opacity)); });
}

void SxTransform::drawCoverage (SxImageAlphaByte& dest, const SxRect* clip, bool feather)
{
    const auto area = getDrawnArea (*this, dest, clip);

    for (int y = area.top; y <= area.bottom; ++y)
        for (int x = area.left; x <= area.right; ++x)
            unite (dest.getRowPointer (y)[x], (uint8) (coverageAt ((float) x, (float) y, feather) * 255));
}

void SxTransform::fillThroughMask (SxImageRgbaBytes& dest, const SxImageAlphaByte& source, SxRgbaPixel colour,
                                   const SxRect* clip, bool, bool bilinear, float opacity)
{
    if (source.getNumPixels() == 0)
        return;

    drawInside (
        *this, dest, clip,
        [&] (SxRgbaPixel& pixel, int, int, const SxPoint& local)
        {
            const int alpha = colour.alpha * readMask (source, local, bilinear, opacity) + 128;
            blendPixelOver (pixel, { (uint8) ((alpha + alpha / 256) >> 8), colour.red, colour.green, colour.blue });
        });
}

void SxTransform::drawFrameMask (SxImageAlphaByte& dest, float frameWidth, const SxRect* clip)
{
    const auto area = getDrawnArea (*this, dest, clip);
    const float band = jmax (scale.x, scale.y) * 20.0f * 0.004f * frameWidth;

    for (int y = area.top; y <= area.bottom; ++y)
    {
        for (int x = area.left; x <= area.right; ++x)
        {
            const auto local = toLocal (*this, x, y);
            const float beyondX = jmin (local.x, 1 - local.x) * scale.x - band;
            const float beyondY = jmin (local.y, 1 - local.y) * scale.y - band;
            int value = 0;

            if (frameWidth > 0.05f)
            {
                if (beyondX < 0 || beyondY < 0)
                    value = 255;
                else if (beyondX < 1 || beyondY < 1)
                    value = (int) ((1 - jmin (beyondX, beyondY)) * 255);
            }

            dest.getRowPointer (y)[x] = (uint8) ((float) value * coverageAt ((float) x, (float) y, true));
        }
    }
}
