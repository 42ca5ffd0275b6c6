#include "framework/image/TiffFile.h"

#include "framework/image/ColourProfile.h"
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

/** Keeps the library from multiplying colours by their alpha, which it does with some kinds of files only.
    @returns whether the file itself holds multiplied ones */
bool takeColoursAsStored (TIFF* tiff)
{
    uint16_t count = 0;
    uint16_t* stored = nullptr;

    if (TIFFGetField (tiff, TIFFTAG_EXTRASAMPLES, &count, &stored) == 0 || count == 0)
        return false;

    std::vector<uint16_t> kinds (stored, stored + count);
    const auto alphaKind = std::exchange (kinds[0], (uint16_t) EXTRASAMPLE_ASSOCALPHA);

    if (alphaKind == EXTRASAMPLE_UNASSALPHA)
        TIFFSetField (tiff, TIFFTAG_EXTRASAMPLES, (int) count, kinds.data());

    return alphaKind == EXTRASAMPLE_ASSOCALPHA;
}

/** Grey of 16 bits: there the library leaves out the alpha and mixes up the rows of tiles. The skews are the pixels to
    pass over behind each row. */
void putGrey (TIFFRGBAImage* reader, uint32_t* out, uint32_t, uint32_t, uint32_t width, uint32_t height,
              int32_t fromSkew, int32_t toSkew, unsigned char* in)
{
    const auto* samples = reinterpret_cast<const uint16_t*> (in);
    const bool hasAlpha = reader->alpha != 0 && reader->samplesperpixel > 1;
    const uint32_t inverted = reader->photometric == PHOTOMETRIC_MINISWHITE ? 0xffffff : 0;

    for (; height > 0; --height, out += toSkew, samples += fromSkew * reader->samplesperpixel)
    {
        for (uint32_t x = 0; x < width; ++x, samples += reader->samplesperpixel)
        {
            const uint32_t grey = samples[0] >> 8, alpha = hasAlpha ? samples[1] >> 8 : 255;
            *out++ = (grey * 0x010101 ^ inverted) | alpha << 24;
        }
    }
}

/** The pixels as they are stored, and which way round that is. */
bool readPixels (TIFF* tiff, SxImageRgbaBytes& image, int& orientation)
{
    TIFFRGBAImage reader;
    char message[1024];
    const bool multiplied = takeColoursAsStored (tiff);

    if (TIFFRGBAImageOK (tiff, message) == 0 || TIFFRGBAImageBegin (&reader, tiff, 0, message) == 0)
        return false;

    if (reader.isContig != 0 && reader.bitspersample == 16
        && (reader.photometric == PHOTOMETRIC_MINISBLACK || reader.photometric == PHOTOMETRIC_MINISWHITE))
        reader.put.contig = putGrey;

    // Asked to turn a picture, the library mirrors those that lie on their side.
    orientation = reader.req_orientation = reader.orientation;
    const bool good = TIFFRGBAImageGet (&reader, reinterpret_cast<uint32_t*> (image.pixels), (uint32_t) image.width,
                                        (uint32_t) image.height)
                      != 0;
    TIFFRGBAImageEnd (&reader);
    takeRgbaPixels (image, multiplied);
    return good;
}

MemoryBlock getColourProfile (TIFF* tiff)
{
    uint32_t size = 0;
    void* profile = nullptr;
    const bool isUsed = TIFFGetField (tiff, TIFFTAG_ICCPROFILE, &size, &profile) != 0 && size <= mostProfileBytes;
    return isUsed ? MemoryBlock (profile, size) : MemoryBlock();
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

    if (! readPixels (tiff.get(), *image, orientation))
        return nullptr;

    convertColours (*image, getColourProfile (tiff.get()), true);
    return turnUpright (image, orientation);
}
