#include "dormant/effects/support/PixelLoops.h"

namespace
{
void resizeByArea (SxImageRgbaBytes& image, int width, int height) { image.resize (width, height, 3); }
void resizeByArea (SxImageAlphaByte& mask, int width, int height) { mask.resizeInPlace (width, height, 3); }

/** Lays colourOf (source pixel) over the part of the destination that the placed source covers. */
template <class Raster, class ColourOf>
void stamp (SxImageRgbaBytes& dest, const Raster& source, const juce::Rectangle<float>& place, ColourOf colourOf)
{
    if (place.isEmpty() || source.getNumPixels() == 0)
        return;

    const auto sized = Raster::createCopy (&source);

    if (source.width != (int) place.getWidth() || source.height != (int) place.getHeight())
        resizeByArea (*sized, (int) place.getWidth(), (int) place.getHeight());

    const PixelArea area { toInt (place.getX()), toInt (place.getY()), toInt (std::ceil (place.getRight())) - 1,
                           toInt (std::ceil (place.getBottom())) - 1 };

    forEachPosition (area.within (dest.width, dest.height),
                     [&] (int x, int y)
                     {
                         const auto colour = colourOf (
                             clampedPixel (*sized, toInt ((float) x - place.getX()), toInt ((float) y - place.getY())));
                         pixelAt (dest, x, y) = laidOver (pixelAt (dest, x, y), colour, colour.alpha);
                     });
}
}

void SxImageRgbaBytes::drawImageAt (const SxImageRgbaBytes& source, int drawnWidth, int drawnHeight, float left,
                                    float top)
{
    stamp (*this, source, { left, top, (float) drawnWidth, (float) drawnHeight }, [] (SxRgbaPixel p) { return p; });
}

void SxImageRgbaBytes::drawMaskAt (const SxImageAlphaByte& mask, SxRgbaPixel colour, int drawnWidth, int drawnHeight,
                                   float left, float top)
{
    stamp (*this, mask, { left, top, (float) drawnWidth, (float) drawnHeight },
           [colour] (uint8 m) { return withAlpha (colour, toByte ((float) colour.alpha / 255 * m)); });
}
