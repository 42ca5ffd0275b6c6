#include "framework/image/TiffFile.h"

#include "framework/image/ImageCodecs.h"

#include <tiffio.h>

namespace
{
uint64_t mostPixelsPerByte (int compression, uint64_t width)
{
    switch (compression)
    {
        case COMPRESSION_NONE: return 8;

        case COMPRESSION_LZW:
        case COMPRESSION_DEFLATE:
        case COMPRESSION_ADOBE_DEFLATE:
        case COMPRESSION_PACKBITS:
        case COMPRESSION_JPEG: return 1032 * 8;

        default: return width * 8; // a blank row of a fax takes a single bit
    }
}

/** Whether the colours come multiplied by their alpha: the file holds them so, or the library does it, which is for RGB
    and for separate planes. */
bool givesMultipliedColours (TIFF* tiff, const TIFFRGBAImage& reader)
{
    uint16_t count = 0;
    uint16_t* kinds = nullptr;

    if (TIFFGetField (tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) == 0 || count == 0)
        return false;

    return kinds[0] == EXTRASAMPLE_ASSOCALPHA
           || (kinds[0] == EXTRASAMPLE_UNASSALPHA && (reader.photometric == PHOTOMETRIC_RGB || reader.isContig == 0));
}

/** The pixels as they are stored, and which way round that is. */
bool readPixels (TIFF* tiff, SxImageRgbaBytes& image, int& orientation)
{
    TIFFRGBAImage reader;
    char message[1024];

    if (TIFFRGBAImageOK (tiff, message) == 0 || TIFFRGBAImageBegin (&reader, tiff, 0, message) == 0)
        return false;

    // Asked to turn a picture, the library mirrors those that lie on their side.
    orientation = reader.req_orientation = reader.orientation;
    const bool good = TIFFRGBAImageGet (&reader, reinterpret_cast<uint32_t*> (image.pixels), (uint32_t) image.width,
                                        (uint32_t) image.height)
                      != 0;
    const bool multiplied = givesMultipliedColours (tiff, reader);
    TIFFRGBAImageEnd (&reader);

    image.convertRgbaToArgbOrder();

    if (multiplied)
        image.unpremultiply();

    return good;
}

SxRef<SxImageRgbaBytes> turnUpright (SxRef<SxImageRgbaBytes> image, int orientation)
{
    const auto isOneOf = [=] (std::initializer_list<int> values)
    { return std::find (values.begin(), values.end(), orientation) != values.end(); };

    if (isOneOf ({ 5, 6, 7, 8 }))
        image = image->rotatedClockwise();

    if (isOneOf ({ 2, 3, 5, 8 }))
        image->flip (true);

    if (isOneOf ({ 3, 4, 7, 8 }))
        image->flip (false);

    return image;
}
}

SxRef<SxImageRgbaBytes> readTiffFile (const File& file, NamedValueSet& properties)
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
    uint16_t compression = COMPRESSION_NONE;

    if (tiff == nullptr || TIFFGetField (tiff.get(), TIFFTAG_IMAGEWIDTH, &width) == 0
        || TIFFGetField (tiff.get(), TIFFTAG_IMAGELENGTH, &height) == 0
        || TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_COMPRESSION, &compression) == 0
        || ! isPlausibleSize (width, height, (size_t) file.getSize(), mostPixelsPerByte (compression, width)))
        return nullptr;

    float resX = 0, resY = 0;
    uint16_t unit = RESUNIT_INCH;
    TIFFGetField (tiff.get(), TIFFTAG_XRESOLUTION, &resX);
    TIFFGetField (tiff.get(), TIFFTAG_YRESOLUTION, &resY);
    TIFFGetFieldDefaulted (tiff.get(), TIFFTAG_RESOLUTIONUNIT, &unit);
    setResolution (properties, resX, resY, unit);

    auto image = makeRef<SxImageRgbaBytes> ((int) width, (int) height);
    int orientation = ORIENTATION_TOPLEFT;
    return readPixels (tiff.get(), *image, orientation) ? turnUpright (image, orientation) : nullptr;
}
