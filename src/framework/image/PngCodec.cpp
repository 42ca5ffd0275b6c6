#include "framework/image/ColourProfile.h"
#include "framework/image/ImageCodecs.h"
#include "framework/image/ImageEncoder.h"

#include <png.h>

// libpng reports errors by jumping out of its functions. Whatever is between setjmp and such a jump has no destructors:
// the functions below that call setjmp hold plain values only, their memory belongs to the caller.

namespace
{
constexpr double inchesPerMetre = 39.3701;

void ignoreWarning (png_structp, png_const_charp) {}

void fail (png_structp png, png_const_charp) { png_longjmp (png, 1); }

struct PngReader
{
    png_structp png = png_create_read_struct (PNG_LIBPNG_VER_STRING, nullptr, fail, ignoreWarning);
    png_infop info = png != nullptr ? png_create_info_struct (png) : nullptr;
    const uint8* data = nullptr;
    size_t left = 0;

    ~PngReader() { png_destroy_read_struct (&png, &info, nullptr); }

    static void read (png_structp png, png_bytep dest, size_t size)
    {
        auto& reader = *static_cast<PngReader*> (png_get_io_ptr (png));

        if (size > reader.left)
            png_error (png, "the file ends too early");

        std::memcpy (dest, reader.data, size);
        reader.data += size;
        reader.left -= size;
    }

    bool readHeader()
    {
        if (setjmp (png_jmpbuf (png)) != 0)
            return false;

        // Nothing beside the picture but its resolution, colour profile and orientation: the library takes memory for a
        // whole text or profile before it finds that the file is shorter.
        png_set_keep_unknown_chunks (png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        png_set_keep_unknown_chunks (png, PNG_HANDLE_CHUNK_AS_DEFAULT,
                                     reinterpret_cast<png_const_bytep> ("pHYs\0iCCP\0eXIf"), 3);
        png_set_chunk_malloc_max (png, mostProfileBytes);
        png_set_read_fn (png, this, read);
        png_read_info (png, info);
        return true;
    }

    /** Rows of red, green, blue, alpha. */
    bool readRows (png_bytepp rows)
    {
        if (setjmp (png_jmpbuf (png)) != 0)
            return false;

        png_set_expand (png);
        png_set_strip_16 (png);
        png_set_gray_to_rgb (png);
        png_set_add_alpha (png, 255, PNG_FILLER_AFTER);
        png_set_interlace_handling (png);
        png_read_update_info (png, info);

        if (png_get_rowbytes (png, info) != (size_t) png_get_image_width (png, info) * 4)
            return false;

        png_read_image (png, rows);
        png_read_end (png, info);
        return true;
    }
};

MemoryBlock getColourProfile (const PngReader& reader)
{
    png_charp name = nullptr;
    png_bytep profile = nullptr;
    png_uint_32 length = 0;
    int compression = 0;
    png_get_iCCP (reader.png, reader.info, &name, &compression, &profile, &length);
    return { profile, length };
}

struct PngWriter
{
    png_structp png = png_create_write_struct (PNG_LIBPNG_VER_STRING, nullptr, fail, ignoreWarning);
    png_infop info = png != nullptr ? png_create_info_struct (png) : nullptr;

    ~PngWriter() { png_destroy_write_struct (&png, &info); }

    static void write (png_structp png, png_bytep data, size_t size)
    {
        if (! static_cast<OutputStream*> (png_get_io_ptr (png))->write (data, size))
            png_error (png, "could not write");
    }

    static void flush (png_structp) {}

    bool begin (OutputStream& stream, int width, int height, bool hasAlpha, uint32 perMetreX, uint32 perMetreY)
    {
        if (setjmp (png_jmpbuf (png)) != 0)
            return false;

        constexpr int quickCompression = 4; // a twentieth larger than by default, in less than half the time

        png_set_write_fn (png, &stream, write, flush);
        png_set_compression_level (png, quickCompression);
        png_set_IHDR (png, info, (png_uint_32) width, (png_uint_32) height, 8,
                      hasAlpha ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                      PNG_COMPRESSION_TYPE_BASE, PNG_FILTER_TYPE_BASE);
        png_set_pHYs (png, info, perMetreX, perMetreY, PNG_RESOLUTION_METER);
        png_write_info (png, info);
        return true;
    }

    bool writeRow (const uint8* row)
    {
        if (setjmp (png_jmpbuf (png)) != 0)
            return false;

        png_write_row (png, row);
        return true;
    }

    bool end()
    {
        if (setjmp (png_jmpbuf (png)) != 0)
            return false;

        png_write_end (png, info);
        return true;
    }
};

/** @param fillRow  puts red, green, blue and perhaps alpha of each pixel of a row into the buffer that it is given */
template <class FillRow>
bool writePng (OutputStream& stream, int width, int height, bool hasAlpha, const NamedValueSet& properties,
               FillRow&& fillRow)
{
    auto resX = (float) properties.getWithDefault ("resX", 72.0);
    auto resY = (float) properties.getWithDefault ("resY", 72.0);

    if (! (resX > 0 && resY > 0 && resX < 1.0e7f && resY < 1.0e7f))
        resX = resY = 72.0f;

    PngWriter writer;

    if (writer.info == nullptr
        || ! writer.begin (stream, width, height, hasAlpha, (uint32) (resX * inchesPerMetre + 0.5),
                           (uint32) (resY * inchesPerMetre + 0.5)))
        return false;

    std::vector<uint8> row ((size_t) width * 4);

    for (int y = 0; y < height; ++y)
    {
        fillRow (y, row.data());

        if (! writer.writeRow (row.data()))
            return false;
    }

    return writer.end();
}
} // namespace

DecodedPicture decodePng (const uint8* data, size_t size)
{
    PngReader reader;
    reader.data = data;
    reader.left = size;

    if (reader.info == nullptr || ! reader.readHeader())
        return {};

    const auto width = png_get_image_width (reader.png, reader.info);
    const auto height = png_get_image_height (reader.png, reader.info);

    // Deflate packs at most 1032 bytes into one, and a byte holds up to eight pixels.
    if (! isPlausibleSize (width, height, size, 1032 * 8))
        return {};

    const bool hasAlpha = (png_get_color_type (reader.png, reader.info) & PNG_COLOR_MASK_ALPHA) != 0
                          || png_get_valid (reader.png, reader.info, PNG_INFO_tRNS) != 0;

    png_uint_32 perMetreX = 0, perMetreY = 0;
    int unit = PNG_RESOLUTION_UNKNOWN;
    png_get_pHYs (reader.png, reader.info, &perMetreX, &perMetreY, &unit);

    DecodedPicture picture;
    picture.colourProfile = getColourProfile (reader);

    auto pixels = makeRef<SxImageRgbaBytes> ((int) width, (int) height);
    std::vector<png_bytep> rows (height);

    for (size_t y = 0; y < height; ++y)
        rows[y] = reinterpret_cast<png_bytep> (pixels->getRowPointer ((int) y));

    if (! reader.readRows (rows.data()))
        return {};

    takeRgbaPixels (*pixels, false);
    picture.pixels = pixels;
    picture.properties.set ("originalImageHadAlpha", hasAlpha);

    if (unit == PNG_RESOLUTION_METER)
    {
        picture.properties.set ("resX", (double) ((float) perMetreX / (float) inchesPerMetre));
        picture.properties.set ("resY", (double) ((float) perMetreY / (float) inchesPerMetre));
    }

    // It may stand behind the pixels.
    png_bytep exif = nullptr;
    png_uint_32 exifSize = 0;

    if (png_get_eXIf_1 (reader.png, reader.info, &exifSize, &exif) != 0)
        readExif (picture, exif, exifSize);

    return picture;
}

bool encodePng (const SxImageRgbaBytes& picture, const NamedValueSet& properties, OutputStream& stream)
{
    return writePng (stream, picture.width, picture.height, true, properties,
                     [&] (int y, uint8* out)
                     {
                         for (auto *p = picture.getRowPointer (y), *end = p + picture.width; p != end; ++p, out += 4)
                         {
                             const auto visible = p->alpha != 0 ? *p : SxRgbaPixel();
                             out[0] = visible.red;
                             out[1] = visible.green;
                             out[2] = visible.blue;
                             out[3] = visible.alpha;
                         }
                     });
}

bool encodePng (const Image& source, OutputStream& stream)
{
    if (! source.isValid())
        return false;

    const auto image = source.getFormat() == Image::SingleChannel ? source.convertedToFormat (Image::ARGB) : source;
    const Image::BitmapData bitmap (image, Image::BitmapData::readOnly);
    const bool hasAlpha = bitmap.pixelFormat == Image::ARGB;

    return writePng (stream, bitmap.width, bitmap.height, hasAlpha, *source.getProperties(),
                     [&] (int y, uint8* out)
                     {
                         const auto* in = bitmap.getLinePointer (y);

                         for (int x = 0; x < bitmap.width; ++x, in += bitmap.pixelStride)
                         {
                             const auto pixel = readStraightPixel (in, hasAlpha);
                             *out++ = pixel.red;
                             *out++ = pixel.green;
                             *out++ = pixel.blue;

                             if (hasAlpha)
                                 *out++ = pixel.alpha;
                         }
                     });
}
