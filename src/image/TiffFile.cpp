#include "image/TiffFile.h"

#include "image/ImageCodecs.h"

#include <tiffio.h>

SxRef<SxImageRgbaBytes> readTiffFile (const File& file)
{
    static const bool silent = []
    {
        TIFFSetErrorHandler (nullptr);
        TIFFSetWarningHandler (nullptr);
        return true;
    }();
    ignoreUnused (silent);

    const std::unique_ptr<TIFF, decltype (&TIFFClose)> tiff (TIFFOpen (file.getFullPathName().toRawUTF8(), "r"),
                                                             TIFFClose);
    uint32_t width = 0, height = 0;

    // A blank row of a fax takes a single bit.
    if (tiff == nullptr || TIFFGetField (tiff.get(), TIFFTAG_IMAGEWIDTH, &width) == 0
        || TIFFGetField (tiff.get(), TIFFTAG_IMAGELENGTH, &height) == 0
        || ! isPlausibleSize (width, height, (size_t) file.getSize(), 1 << 20))
        return nullptr;

    auto image = makeRef<SxImageRgbaBytes> ((int) width, (int) height);
    std::vector<uint32_t> rows (image->getNumPixels());

    if (TIFFReadRGBAImage (tiff.get(), width, height, rows.data(), 0) == 0)
        return nullptr;

    for (int y = 0; y < image->height; ++y)
    {
        const auto* in = rows.data() + (size_t) (image->height - 1 - y) * width; // the bottom row comes first

        for (int x = 0; x < image->width; ++x, ++in)
            image->setPixel ({ (uint8_t) TIFFGetA (*in), (uint8_t) TIFFGetR (*in), (uint8_t) TIFFGetG (*in),
                               (uint8_t) TIFFGetB (*in) },
                             x, y);
    }

    image->unpremultiply(); // the library gives colours multiplied by their alpha
    return image;
}
