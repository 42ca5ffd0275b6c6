#include "dormant/shading/shadows/ShadowPixels.h"

namespace
{
void soften (SxImageAlphaByte& mask, float blur)
{
    SxImageAlphaByte once (mask.width, mask.height);
    SxImageAlphaByte::boxBlurInto (mask, once, blur * 0.5f);
    SxImageAlphaByte::boxBlurInto (once, mask, blur * 0.5f);
}

/** Calls shade (pixel, coverage) inside the area, for a mask whose corner lies at (left, top). */
template <class Shade>
void shadeThrough (SxImageRgbaBytes& image, const PixelArea& area, const SxImageAlphaByte& mask, int left, int top,
                   Shade&& shade)
{
    forEachPosition (area,
                     [&] (int x, int y)
                     {
                         if (mask.contains (x - left, y - top))
                             shade (pixelAt (image, x, y), pixelAt (mask, x - left, y - top));
                     });
}
}

void SxImageAlphaByte::copyAlphaOf (const SxImageRgbaBytes& image)
{
    allocate (image.width, image.height);
    pixelsOf (*this, image).forEach ([] (uint8& out, SxRgbaPixel in) { out = in.alpha; });
}

void SxImageRgbaBytes::drawMaskShadow (const SxImageAlphaByte& mask, SxRgbaPixel colour, float blur, float offsetX,
                                       float offsetY, const SxRect* rect)
{
    const int shiftX = toInt (offsetX), shiftY = toInt (offsetY);
    const auto area = areaOf (rect, *this);
    const auto casting = grown ({ area.left - shiftX, area.top - shiftY, area.right - shiftX, area.bottom - shiftY },
                                jmax (0, toInt (std::ceil (blur * 1.25f))))
                             .within (mask.width, mask.height);

    if (area.isEmpty() || casting.isEmpty())
        return;

    SxImageAlphaByte shadow (casting.getWidth(), casting.getHeight());
    shadow.copyFromAt (
        mask, { (float) casting.left, (float) casting.top, (float) casting.right, (float) casting.bottom }, {});
    soften (shadow, blur);

    shadeThrough (*this, area, shadow, casting.left + shiftX, casting.top + shiftY,
                  [colour] (SxRgbaPixel& pixel, uint8 coverage) { pixel.blendOverWithOpacity (colour, coverage); });
}

void SxImageRgbaBytes::drawPlacedMaskShadow (const SxImageAlphaByte& mask, SxRgbaPixel colour, float blur,
                                             float offsetX, float offsetY, const float position[2])
{
    const auto shadow = SxImageAlphaByte::createCopy (&mask);
    soften (*shadow, blur);

    forEachPosition (areaOf (nullptr, *this),
                     [&] (int x, int y)
                     {
                         const int column = toInt ((float) x + position[0] - offsetX);
                         const int row = toInt ((float) y + position[1] - offsetY);

                         if (shadow->contains (column, row))
                             pixelAt (*this, x, y).blendOverWithOpacity (colour, pixelAt (*shadow, column, row));
                     });
}

void SxImageRgbaBytes::drawShadowBehind (SxRgbaPixel colour, float blur, float offsetX, float offsetY)
{
    SxImageAlphaByte shadow;
    shadow.copyAlphaOf (*this);
    soften (shadow, blur);

    shadeThrough (*this, areaOf (nullptr, *this), shadow, toInt (offsetX), toInt (offsetY),
                  [colour] (SxRgbaPixel& pixel, uint8 coverage)
                  {
                      if (colour.alpha > 0)
                          putBehind (pixel, shadowOf (colour, coverage));
                  });
}
