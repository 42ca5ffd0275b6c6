#include "framework/image/StretchedPicture.h"

namespace
{
/** Where each place of a line falls in one of the source's length. */
std::vector<int> nearestPlaces (int length, int sourceLength)
{
    const float step = (float) sourceLength / (float) length;
    std::vector<int> places ((size_t) length);

    for (int i = 0; i < length; ++i)
        places[(size_t) i] = jmin (sourceLength - 1, (int) ((float) i * step));

    return places;
}
}

StretchedPicture::StretchedPicture (const SxImageRgbaBytes& picture)
    : source (&picture)
{
}

StretchedPicture::StretchedPicture (const SxImageRgbaBytes& picture, int width, int height,
                                    const SxImageRgbaBytes& dest)
    : source (&picture)
{
    if ((width == picture.width && height == picture.height) || width <= 0 || height <= 0
        || picture.getNumPixels() == 0)
        return;

    columns = nearestPlaces (width, picture.width);
    rows = nearestPlaces (height, picture.height);

    if (picture.pixels == dest.pixels)
    {
        copy = SxImageRgbaBytes::createCopy (&picture);
        source = copy.get();
    }
}

const SxRgbaPixel* StretchedPicture::getRow (const PixelArea& area, int y, HeapBlock<SxRgbaPixel>& buffer) const
{
    const bool isStretched = ! rows.empty();
    const int width = isStretched ? (int) columns.size() : source->width;
    const int height = isStretched ? (int) rows.size() : source->height;
    const int count = area.getWidth(), inside = y < height ? jlimit (0, count, width - area.left) : 0;

    if (! isStretched && inside == count)
        return source->getRowPointer (y) + area.left;

    buffer.calloc (count);

    if (inside > 0 && isStretched)
        std::transform (columns.begin() + area.left, columns.begin() + area.left + inside, buffer.get(),
                        [row = source->getRowPointer (rows[(size_t) y])] (int x) { return row[x]; });
    else if (inside > 0)
        std::copy_n (source->getRowPointer (y) + area.left, inside, buffer.get());

    return buffer;
}
