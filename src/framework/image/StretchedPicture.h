#pragma once

#include "framework/image/PixelArea.h"
#include "framework/image/SxImageRgbaBytes.h"

/** The rows of a picture as a blend reads them: brought to another size by the nearest pixels, and with transparent
    black beyond the edges. Valid as long as the picture; any number of threads may read. */
class StretchedPicture
{
public:
    /** At its own size. */
    StretchedPicture (const SxImageRgbaBytes& picture);

    /** @param dest  the picture that is written meanwhile, which may be the same */
    StretchedPicture (const SxImageRgbaBytes& picture, int width, int height, const SxImageRgbaBytes& dest);

    /** The area's pixels in row y: the picture's own where it has them side by side, else put together in the buffer.
     */
    const SxRgbaPixel* getRow (const PixelArea& area, int y, HeapBlock<SxRgbaPixel>& buffer) const;

private:
    const SxImageRgbaBytes* source;
    SxRef<SxImageRgbaBytes> copy;
    std::vector<int> columns, rows; // of the source, for each place; none at its own size
};
