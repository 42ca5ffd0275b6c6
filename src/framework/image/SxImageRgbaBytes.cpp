#include "framework/image/SxImageRgbaBytes.h"

#include "framework/core/ProductFolder.h"
#include "framework/core/SxRect.h"
#include "framework/image/PixelArea.h"
#include "framework/image/RasterMemory.h"
#include "framework/image/SxImageAlphaByte.h"

namespace
{
String nextIdentifier()
{
    static std::atomic<int> next { 1 };
    return String (next++);
}
} // namespace

SxImageRgbaBytes::SxImageRgbaBytes()
    : id (nextIdentifier())
{
}

SxImageRgbaBytes::SxImageRgbaBytes (int newWidth, int newHeight)
    : SxImageRgbaBytes()
{
    allocate (newWidth, newHeight);
}

SxImageRgbaBytes::SxImageRgbaBytes (int newWidth, int newHeight, void* callersPixels)
    : SxImageRgbaBytes()
{
    pixels = static_cast<SxRgbaPixel*> (callersPixels);
    width = newWidth;
    height = newHeight;
}

SxImageRgbaBytes::SxImageRgbaBytes (const SxImageRgbaBytes& source)
    : SxImageRgbaBytes (source.width, source.height)
{
    copyPixelsFrom (source);
}

SxImageRgbaBytes::SxImageRgbaBytes (const SxImageRgbaBytes* source)
    : SxImageRgbaBytes (*source)
{
}

SxImageRgbaBytes::~SxImageRgbaBytes()
{
    freePixels();

    if (swappedOut && id.isNotEmpty())
        deleteAppDataFile (id + ".tmp");
}

SxRef<SxImageRgbaBytes> SxImageRgbaBytes::createCopy (const SxImageRgbaBytes* source)
{
    return makeRef<SxImageRgbaBytes> (*source);
}

void SxImageRgbaBytes::allocate (int newWidth, int newHeight)
{
    auto* fresh = allocatePixels<SxRgbaPixel> (newWidth, newHeight);
    freePixels();
    pixels = fresh;
    width = newWidth;
    height = newHeight;
    ownsPixels = true;
}

void SxImageRgbaBytes::freePixels()
{
    if (ownsPixels)
        std::free (pixels);

    pixels = nullptr;
}

void SxImageRgbaBytes::takePixelsOf (SxImageRgbaBytes& other)
{
    jassert (other.ownsPixels);
    freePixels();
    pixels = std::exchange (other.pixels, nullptr);
    width = other.width;
    height = other.height;
    ownsPixels = true;
}

SxRgbaPixel SxImageRgbaBytes::getPixel (int x, int y) const
{
    return contains (x, y) ? getRowPointer (y)[x] : SxRgbaPixel();
}

void SxImageRgbaBytes::readPixelIfInside (SxRgbaPixel& out, int x, int y) const
{
    if (contains (x, y))
        out = getRowPointer (y)[x];
}

void SxImageRgbaBytes::getPixelBytes (uint8 out[4], int x, int y) const
{
    const auto pixel = getPixel (x, y);
    std::memcpy (out, &pixel, sizeof (pixel));
}

void SxImageRgbaBytes::setRow (const void* source, int y)
{
    std::memcpy (getRowPointer (y), source, (size_t) width * sizeof (SxRgbaPixel));
}

void SxImageRgbaBytes::getRow (void* dest, int y) const
{
    std::memcpy (dest, getRowPointer (y), (size_t) width * sizeof (SxRgbaPixel));
}

void SxImageRgbaBytes::getColumn (void* dest, int x) const
{
    auto* column = static_cast<SxRgbaPixel*> (dest);

    for (int y = 0; y < height; ++y)
        column[y] = getPixel (x, y);
}

void SxImageRgbaBytes::setColumn (const void* source, int x)
{
    auto* column = static_cast<const SxRgbaPixel*> (source);

    for (int y = 0; y < height; ++y)
        setPixel (column[y], x, y);
}

bool SxImageRgbaBytes::equals (const SxImageRgbaBytes& other) const
{
    return width == other.width && height == other.height
           && (getNumPixels() == 0 || std::memcmp (pixels, other.pixels, getNumPixels() * sizeof (SxRgbaPixel)) == 0);
}

void SxImageRgbaBytes::copyPixelsFrom (const SxImageRgbaBytes& source)
{
    if (pixels == nullptr || source.pixels == nullptr || pixels == source.pixels)
        return;

    if (width == source.width && height == source.height)
    {
        std::memcpy (pixels, source.pixels, getNumPixels() * sizeof (SxRgbaPixel));
        return;
    }

    for (int y = 0; y < jmin (height, source.height); ++y)
        std::memcpy (getRowPointer (y), source.getRowPointer (y),
                     (size_t) jmin (width, source.width) * sizeof (SxRgbaPixel));
}

void SxImageRgbaBytes::copyRegionFrom (const SxImageRgbaBytes& source, const SxRect& sourceRect, const SxPoint& point)
{
    const int pointX = (int) point.x;
    const int pointY = (int) point.y;
    const int offsetX = (int) ((float) pointX - sourceRect.left);
    const int offsetY = (int) ((float) pointY - sourceRect.top);

    const int left = jmax (pointX, 0, offsetX);
    const int top = jmax (pointY, 0, offsetY);
    const int right = jmin ((int) ((float) offsetX + sourceRect.right), width - 1, offsetX + source.width - 1);
    const int bottom = jmin ((int) ((float) offsetY + sourceRect.bottom), height - 1, offsetY + source.height - 1);

    if (right < left)
        return;

    for (int y = top; y <= bottom; ++y)
        std::memmove (getRowPointer (y) + left, source.getRowPointer (y - offsetY) + (left - offsetX),
                      (size_t) (right - left + 1) * sizeof (SxRgbaPixel));
}

void SxImageRgbaBytes::copyFromAlpha (const SxImageAlphaByte& source)
{
    for (int y = 0; y < jmin (height, source.height); ++y)
    {
        auto* dest = getRowPointer (y);
        auto* grey = source.getRowPointer (y);

        for (int x = 0; x < jmin (width, source.width); ++x)
            dest[x] = { 255, grey[x], grey[x], grey[x] };
    }
}
