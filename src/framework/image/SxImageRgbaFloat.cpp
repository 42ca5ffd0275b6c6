#include "framework/image/SxImageRgbaFloat.h"

#include "framework/image/PixelArea.h"
#include "framework/image/RasterMemory.h"

SxImageRgbaFloat::SxImageRgbaFloat (int newWidth, int newHeight)
    : pixels (allocatePixels<SxRgbaFloatPixel> (newWidth, newHeight))
    , width (newWidth)
    , height (newHeight)
    , ownsPixels (true)
{
}

SxImageRgbaFloat::SxImageRgbaFloat (const SxImageRgbaFloat& source)
    : SxImageRgbaFloat (source.width, source.height)
{
    copyPixelsFrom (source);
}

SxImageRgbaFloat::~SxImageRgbaFloat()
{
    if (ownsPixels)
        std::free (pixels);
}

SxRef<SxImageRgbaFloat> SxImageRgbaFloat::createCopy (const SxImageRgbaFloat* source)
{
    return makeRef<SxImageRgbaFloat> (*source);
}

SxRgbaFloatPixel SxImageRgbaFloat::getPixel (int x, int y) const
{
    return contains (x, y) ? getRowPointer (y)[x] : SxRgbaFloatPixel();
}

void SxImageRgbaFloat::readPixelIfInside (SxRgbaFloatPixel& out, int x, int y) const
{
    if (contains (x, y))
        out = getRowPointer (y)[x];
}

void SxImageRgbaFloat::clear() { std::fill (pixels, pixels + getNumPixels(), SxRgbaFloatPixel()); }

void SxImageRgbaFloat::copyPixelsFrom (const SxImageRgbaFloat& source)
{
    for (int y = 0; y < jmin (height, source.height); ++y)
        std::copy_n (source.getRowPointer (y), jmin (width, source.width), getRowPointer (y));
}

void SxImageRgbaFloat::copyRegionFrom (const SxImageRgbaFloat& source, const SxRect& sourceRect, const SxPoint& point)
{
    const auto area = PixelArea::of (sourceRect);

    for (int y = area.top; y <= area.bottom; ++y)
        std::copy_n (source.getRowPointer (y) + area.left, area.getWidth(),
                     getRowPointer ((int) point.y + y - area.top) + (int) point.x);
}
