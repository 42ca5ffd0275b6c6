#include "framework/image/SxImageAlphaByte.h"

#include "framework/core/SxRect.h"
#include "framework/image/PixelArea.h"
#include "framework/image/RasterMemory.h"
#include "framework/image/SxImageRgbaBytes.h"

SxImageAlphaByte::SxImageAlphaByte (int newWidth, int newHeight) { allocate (newWidth, newHeight); }

SxImageAlphaByte::~SxImageAlphaByte() { std::free (pixels); }

SxRef<SxImageAlphaByte> SxImageAlphaByte::createCopy (const SxImageAlphaByte* source)
{
    auto copy = makeRef<SxImageAlphaByte> (source->width, source->height);
    copy->copyFrom (*source);
    return copy;
}

void SxImageAlphaByte::allocate (int newWidth, int newHeight)
{
    auto* fresh = allocatePixels<uint8> (newWidth, newHeight);
    std::free (pixels);
    pixels = fresh;
    width = newWidth;
    height = newHeight;
}

void SxImageAlphaByte::takePixelsOf (SxImageAlphaByte& other)
{
    std::free (pixels);
    pixels = std::exchange (other.pixels, nullptr);
    width = other.width;
    height = other.height;
}

void SxImageAlphaByte::setRow (const uint8* source, int y) { std::memcpy (getRowPointer (y), source, (size_t) width); }

void SxImageAlphaByte::getRow (uint8* dest, int y) const { std::memcpy (dest, getRowPointer (y), (size_t) width); }

void SxImageAlphaByte::copyFrom (const SxImageAlphaByte& source)
{
    if (pixels == source.pixels)
        return;

    for (int y = 0; y < jmin (height, source.height); ++y)
        std::memcpy (getRowPointer (y), source.getRowPointer (y), (size_t) jmin (width, source.width));
}

void SxImageAlphaByte::copyFromAt (const SxImageAlphaByte& source, const SxRect& sourceRect, const SxPoint& point)
{
    const int sourceLeft = (int) sourceRect.left, sourceTop = (int) sourceRect.top;
    const int sourceRight = (int) sourceRect.right, sourceBottom = (int) sourceRect.bottom;
    const int offsetX = (int) (point.x - (float) sourceLeft);
    const int offsetY = (int) (point.y - (float) sourceTop);

    const int left = jmax ((int) point.x, 0, offsetX);
    const int top = jmax ((int) point.y, 0, offsetY);
    const int right = jmin (offsetX + sourceRight, width - 1, offsetX + source.width - 1);
    const int bottom = jmin (offsetY + sourceBottom, height - 1, offsetY + source.height - 1);

    if (right < left)
        return;

    for (int y = top; y <= bottom; ++y)
        std::memmove (getRowPointer (y) + left, source.getRowPointer (y - offsetY) + (left - offsetX),
                      (size_t) (right - left + 1));
}

void SxImageAlphaByte::assignGreyFromRgba (const SxImageRgbaBytes& source)
{
    allocate (source.width, source.height);

    std::transform (source.pixels, source.pixels + getNumPixels(), pixels,
                    [] (SxRgbaPixel p) { return (uint8) ((p.red + p.green + p.blue) / 3); });
}

void SxImageAlphaByte::setFromFloatPlane (const SxFloatPlaneView& plane)
{
    for (int y = 0; y < jmin (height, plane.height); ++y)
    {
        auto* row = getRowPointer (y);
        auto* values = plane.values + (size_t) y * (size_t) plane.width;

        for (int x = 0; x < jmin (width, plane.width); ++x)
            row[x] = (uint8) jlimit (0.0f, 255.0f, values[x] * 255.0f);
    }
}

void SxImageAlphaByte::rotateClockwise()
{
    SxImageAlphaByte turned (height, width);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            turned.getRowPointer (x)[height - 1 - y] = getRowPointer (y)[x];

    takePixelsOf (turned);
}

void SxImageAlphaByte::rotateCounterClockwise()
{
    SxImageAlphaByte turned (height, width);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            turned.getRowPointer (width - 1 - x)[y] = getRowPointer (y)[x];

    takePixelsOf (turned);
}

void SxImageAlphaByte::rotate180() { std::reverse (pixels, pixels + getNumPixels()); }

void SxImageAlphaByte::invert (const SxRect* rect)
{
    const auto area = PixelArea::ofSet (rect, width, height);

    for (int y = area.top; y <= area.bottom; ++y)
        for (int x = area.left; x <= area.right; ++x)
            getRowPointer (y)[x] ^= 255;
}

void SxImageAlphaByte::fillRect (const SxRect& rect, uint8 value)
{
    const auto area = PixelArea::of (&rect, width, height);

    for (int y = area.top; y <= area.bottom; ++y)
        std::memset (getRowPointer (y) + area.left, value, (size_t) area.getWidth());
}

SxRect SxImageAlphaByte::getBoundsAboveThreshold (uint8 threshold) const
{
    SxRect bounds ((float) width, (float) height, 0.0f, 0.0f);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (getRowPointer (y)[x] > threshold)
                bounds = { jmin (bounds.left, (float) x), jmin (bounds.top, (float) y), jmax (bounds.right, (float) x),
                           jmax (bounds.bottom, (float) y) };

    return bounds;
}
