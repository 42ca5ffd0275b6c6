#include "framework/image/PixelArea.h"
#include "framework/image/RasterTools.h"

namespace
{
/** Calls edit (pixel, x, y) for the area, row by row. */
template <class Edit>
void editPixels (SxImageRgbaBytes& image, const PixelArea& area, Edit&& edit)
{
    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    auto* row = image.getRowPointer (y);

                    for (int x = area.left; x <= area.right; ++x)
                        edit (row[x], x, y);
                });
}

template <class Edit>
void editPixels (SxImageRgbaBytes& image, Edit&& edit)
{
    editPixels (image, PixelArea::whole (image.width, image.height),
                [&] (SxRgbaPixel& pixel, int, int) { edit (pixel); });
}

uint8 SxRgbaPixel::*const channels[] = { &SxRgbaPixel::alpha, &SxRgbaPixel::red, &SxRgbaPixel::green,
                                         &SxRgbaPixel::blue };

uint8 SxRgbaPixel::*getChannel (int channel) { return channels[channel >= 0 && channel < 3 ? channel : 3]; }
}

void SxImageRgbaBytes::multiplyAlphaBy (const SxImageRgbaBytes& other, const SxRect* rect)
{
    const auto area = PixelArea::ofSet (rect, width, height).within (other.width, other.height);

    editPixels (*this, area,
                [&] (SxRgbaPixel& pixel, int x, int y)
                { pixel.alpha = (uint8) ((float) other.getRowPointer (y)[x].alpha / 255.0f * (float) pixel.alpha); });
}

void SxImageRgbaBytes::multiplyAlphaByMask (const SxImageAlphaByte& mask)
{
    editPixels (*this, PixelArea::whole (width, height).within (mask.width, mask.height),
                [&] (SxRgbaPixel& pixel, int x, int y)
                { pixel.alpha = (uint8) ((float) mask.getRowPointer (y)[x] / 255.0f * (float) pixel.alpha); });
}

void SxImageRgbaBytes::mixWith (const SxImageRgbaBytes& other, float amount, const SxRect* rect)
{
    const auto area = PixelArea::ofSet (rect, other.width, other.height).within (width, height);

    editPixels (*this, area,
                [&] (SxRgbaPixel& pixel, int x, int y) { pixel.blendToward (other.getRowPointer (y)[x], amount); });
}

void SxImageRgbaBytes::mixWithThroughMask (const SxImageRgbaBytes& other, const SxImageAlphaByte& mask, float amount)
{
    const auto area =
        PixelArea::whole (width, height).within (other.width, other.height).within (mask.width, mask.height);

    editPixels (*this, area,
                [&] (SxRgbaPixel& pixel, int x, int y) {
                    pixel.blendToward (other.getRowPointer (y)[x], amount * (float) mask.getRowPointer (y)[x] / 255.0f);
                });
}

void SxImageRgbaBytes::fadeAlpha (float amount, const SxRect* rect)
{
    editPixels (*this, PixelArea::of (rect, width, height),
                [=] (SxRgbaPixel& pixel, int, int) { pixel.alpha = toByte ((1.0f - amount) * (float) pixel.alpha); });
}

void SxImageRgbaBytes::raiseAlpha (float amount)
{
    editPixels (*this, [=] (SxRgbaPixel& pixel)
                { pixel.alpha = toByte ((1.0f - amount) * (float) pixel.alpha + amount * 255.0f); });
}

void SxImageRgbaBytes::blendTowardColour (SxRgbaPixel colour, float amount)
{
    editPixels (*this, [=] (SxRgbaPixel& pixel) { pixel.blendToward (colour, amount); });
}

void SxImageRgbaBytes::invertColours()
{
    editPixels (*this,
                [] (SxRgbaPixel& p) {
                    p = { p.alpha, (uint8) (255 - p.red), (uint8) (255 - p.green), (uint8) (255 - p.blue) };
                });
}

void SxImageRgbaBytes::premultiply()
{
    editPixels (
        *this,
        [] (SxRgbaPixel& p)
        {
            const float f = (float) p.alpha / 255.0f;
            p = { p.alpha, (uint8) ((float) p.red * f), (uint8) ((float) p.green * f), (uint8) ((float) p.blue * f) };
        });
}

void SxImageRgbaBytes::unpremultiply()
{
    editPixels (*this, [] (SxRgbaPixel& p) { p = divideByAlpha (p); });
}

void SxImageRgbaBytes::unpremultiplySwappingRedBlue()
{
    editPixels (*this, [] (SxRgbaPixel& p) { p = divideByAlpha ({ p.alpha, p.blue, p.green, p.red }); });
}

void SxImageRgbaBytes::convertArgbToRgbaOrder()
{
    editPixels (*this, [] (SxRgbaPixel& p) { p = { p.red, p.green, p.blue, p.alpha }; });
}

void SxImageRgbaBytes::convertRgbaToArgbOrder()
{
    editPixels (*this, [] (SxRgbaPixel& p) { p = { p.blue, p.alpha, p.red, p.green }; });
}

void SxImageRgbaBytes::extractChannel (SxImageAlphaByte& dest, int channel) const
{
    const auto member = getChannel (channel);

    for (int y = 0; y < jmin (height, dest.height); ++y)
        for (int x = 0; x < jmin (width, dest.width); ++x)
            dest.getRowPointer (y)[x] = getRowPointer (y)[x].*member;
}

void SxImageRgbaBytes::insertChannel (const SxImageAlphaByte& source, int channel)
{
    const auto member = getChannel (channel);

    for (int y = 0; y < jmin (height, source.height); ++y)
        for (int x = 0; x < jmin (width, source.width); ++x)
            getRowPointer (y)[x].*member = source.getRowPointer (y)[x];
}
