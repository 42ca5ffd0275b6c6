#include "dormant/effects/support/PixelLoops.h"

namespace
{
void resizeByArea (SxImageRgbaBytes& image, int width, int height) { image.resize (width, height, 3); }
void resizeByArea (SxImageAlphaByte& mask, int width, int height) { mask.resizeInPlace (width, height, 3); }

/** Lays colourOf (source pixel) over the part of the destination that the placed source covers. */
template <class Raster, class ColourOf>
void stamp (SxImageRgbaBytes& dest, const Raster& source, int width, int height, Point<float> position,
            ColourOf colourOf)
{
    // The source starts at the first whole pixel; one that it covers only in part gets its first row or column too.
    const int left = toInt (std::ceil (position.x)), top = toInt (std::ceil (position.y));
    const auto area = PixelArea { toInt (position.x), toInt (position.y), toInt ((double) left + width - 1),
                                  toInt ((double) top + height - 1) }
                          .within (dest.width, dest.height);

    if (area.isEmpty() || width <= 0 || height <= 0 || source.getNumPixels() == 0)
        return;

    SxRef<Raster> copy;

    if (source.width != width || source.height != height || (const void*) source.pixels == dest.pixels)
    {
        copy = Raster::createCopy (&source);
        resizeByArea (*copy, width, height);
    }

    const Raster& sized = copy != nullptr ? *copy : source;

    const auto lay = [colourOf] (SxRgbaPixel& pixel, auto value)
    {
        const auto colour = colourOf (value);
        pixel = laidOver (pixel, colour, colour.alpha);
    };

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    const auto* row = sized.getRowPointer (jmax (0, y - top));
                    const int first = jmax (area.left, left);

                    if (area.left < first)
                        lay (pixelAt (dest, area.left, y), row[0]);

                    blendRows (lay, area.right + 1 - first, dest.getRowPointer (y) + first, row + (first - left));
                });
}
}

void SxImageRgbaBytes::drawImageAt (const SxImageRgbaBytes& source, int drawnWidth, int drawnHeight, float left,
                                    float top)
{
    stamp (*this, source, drawnWidth, drawnHeight, { left, top }, [] (SxRgbaPixel p) { return p; });
}

void SxImageRgbaBytes::drawMaskAt (const SxImageAlphaByte& mask, SxRgbaPixel colour, int drawnWidth, int drawnHeight,
                                   float left, float top)
{
    stamp (*this, mask, drawnWidth, drawnHeight, { left, top },
           [colour] (uint8 m) { return withAlpha (colour, toByte ((float) colour.alpha / 255 * m)); });
}
