#include "framework/core/ByteText.h"
#include "framework/image/ColourProfile.h"
#include "framework/image/ExifReader.h"
#include "framework/image/ImageCodecs.h"
#include "framework/image/ImageEncoder.h"

#include <csetjmp>
#include <cstdio>

#include <jerror.h>
#include <jpeglib.h>

// libjpeg reports errors by calling back, and the callback must not return. As with libpng, functions that call setjmp
// hold plain values only.

namespace
{
constexpr int adobeMarker = JPEG_APP0 + 14;

struct ErrorManager
{
    jpeg_error_mgr manager;
    jmp_buf jump;
    bool inputEnded = false;  // the end marker was made up
    bool dataMissing = false; // and pixels had to be made up too
    int numMessages = 0;

    static ErrorManager& of (j_common_ptr common) { return *reinterpret_cast<ErrorManager*> (common->err); }

    static void fail (j_common_ptr common) { longjmp (of (common).jump, 1); }

    static void message (j_common_ptr common, int level)
    {
        auto& self = of (common);

        // Each marker is told of. Those that are kept stand in a list which the library walks for every further one;
        // cameras write a few hundred.
        if (level == 1 && ++self.numMessages > 5000)
            fail (common);

        if (level < 0 && self.inputEnded && self.manager.msg_code == JWRN_HIT_MARKER)
            self.dataMissing = true;
    }

    static void ignore (j_common_ptr) {}

    jpeg_error_mgr* set()
    {
        jpeg_std_error (&manager);
        manager.error_exit = fail;
        manager.emit_message = message;
        manager.output_message = ignore;
        return &manager;
    }
};

struct JpegReader
{
    jpeg_decompress_struct jpeg {};
    ErrorManager errors;
    jpeg_source_mgr source {};
    jpeg_progress_mgr progress {};

    ~JpegReader() { jpeg_destroy_decompress (&jpeg); }

    static void nothing (j_decompress_ptr) {}

    static boolean addEndMarker (j_decompress_ptr jpeg)
    {
        static const JOCTET endMarker[] = { 0xff, JPEG_EOI };
        ErrorManager::of ((j_common_ptr) jpeg).inputEnded = true;
        jpeg->src->next_input_byte = endMarker;
        jpeg->src->bytes_in_buffer = sizeof (endMarker);
        return TRUE;
    }

    static void skip (j_decompress_ptr jpeg, long count)
    {
        auto& source = *jpeg->src;

        if (count <= 0)
            return;

        if ((size_t) count >= source.bytes_in_buffer)
        {
            addEndMarker (jpeg);
            return;
        }

        source.next_input_byte += count;
        source.bytes_in_buffer -= (size_t) count;
    }

    /** A small file can ask for thousands of passes over a large picture. */
    static void limitScans (j_common_ptr common)
    {
        if (common->is_decompressor && ((j_decompress_ptr) common)->input_scan_number > 200)
            ErrorManager::fail (common);
    }

    bool readHeader (const uint8* data, size_t size)
    {
        jpeg.err = errors.set();

        if (setjmp (errors.jump) != 0)
            return false;

        jpeg_create_decompress (&jpeg);

        source.next_input_byte = data;
        source.bytes_in_buffer = size;
        source.init_source = nothing;
        source.fill_input_buffer = addEndMarker;
        source.skip_input_data = skip;
        source.resync_to_restart = jpeg_resync_to_restart;
        source.term_source = nothing;
        jpeg.src = &source;

        progress.progress_monitor = limitScans;
        jpeg.progress = &progress;

        jpeg_save_markers (&jpeg, JPEG_COM, 0xffff);

        for (int i = 0; i < 16; ++i)
            jpeg_save_markers (&jpeg, JPEG_APP0 + i, 0xffff);

        return jpeg_read_header (&jpeg, TRUE) == JPEG_HEADER_OK;
    }

    bool isCmyk() const { return jpeg.jpeg_color_space == JCS_CMYK || jpeg.jpeg_color_space == JCS_YCCK; }

    bool start()
    {
        if (setjmp (errors.jump) != 0)
            return false;

        jpeg.out_color_space = isCmyk() ? JCS_CMYK : JCS_RGB;
        return jpeg_start_decompress (&jpeg) && jpeg.output_components == (isCmyk() ? 4 : 3);
    }

    bool readRow (uint8* row)
    {
        if (setjmp (errors.jump) != 0)
            return false;

        return jpeg_read_scanlines (&jpeg, &row, 1) == 1 && ! errors.dataMissing;
    }

    /** Whether each colour has come in all its detail: a file may end between two scans. */
    bool hasAllScans() const
    {
        if (jpeg.arith_code)
            return false; // nobody can tell: there a scan that breaks off gives no sign

        for (int c = 0; c < jpeg.num_components; ++c)
        {
            if (jpeg.comp_info[c].quant_table == nullptr) // taken over by the first scan
                return false;

            if (jpeg.coef_bits != nullptr
                && std::any_of (jpeg.coef_bits[c], jpeg.coef_bits[c] + DCTSIZE2, [] (int bits) { return bits != 0; }))
                return false;
        }

        return true;
    }

    bool finish()
    {
        if (setjmp (errors.jump) != 0)
            return false;

        const bool complete = hasAllScans(); // cannot be asked afterwards
        return jpeg_finish_decompress (&jpeg) && ! errors.dataMissing && (complete || ! errors.inputEnded);
    }
};

/** @param inverted  as Adobe's programs store the inks */
void convertCmykRow (const uint8* in, SxRgbaPixel* out, int width, bool inverted)
{
    const auto convert = [&] (int ink, int black)
    { return (uint8) (inverted ? ink * black / 255 : (255 - ink) * (255 - black) / 255); };

    for (int x = 0; x < width; ++x, in += 4)
        out[x] = { 255, convert (in[0], in[3]), convert (in[1], in[3]), convert (in[2], in[3]) };
}

void convertRgbRow (const uint8* in, SxRgbaPixel* out, int width)
{
    for (int x = 0; x < width; ++x, in += 3)
        out[x] = { 255, in[0], in[1], in[2] };
}

void keepMarkers (const jpeg_decompress_struct& jpeg, NamedValueSet& properties)
{
    int count = 0;

    for (auto* marker = jpeg.marker_list; marker != nullptr; marker = marker->next)
    {
        properties.set ("Marker" + String (count), (int) marker->marker);
        properties.set ("MarkerData" + String (count),
                        MemoryBlock (marker->data, marker->data_length).toBase64Encoding());
        ++count;
    }

    if (count > 0)
        properties.set ("markerCount", count);
}

void keepResolution (const jpeg_decompress_struct& jpeg, NamedValueSet& properties)
{
    // The units are those of TIFF, counted from 0.
    if (jpeg.density_unit <= 2 && jpeg.X_density >= 2 && jpeg.Y_density >= 2)
        setResolution (properties, jpeg.X_density, jpeg.Y_density, jpeg.density_unit + 1);
}

void readExif (const jpeg_decompress_struct& jpeg, DecodedPicture& picture)
{
    constexpr char label[] = "Exif\0";

    for (auto* marker = jpeg.marker_list; marker != nullptr; marker = marker->next)
        if (marker->marker == JPEG_APP0 + 1 && marker->data_length > sizeof (label)
            && std::memcmp (marker->data, label, sizeof (label)) == 0)
            return readExif (picture, marker->data + sizeof (label), marker->data_length - sizeof (label));
}

struct KeptMarker
{
    int code;
    MemoryBlock data;

    bool beginsWith (const char* text, size_t length) const
    {
        return data.getSize() >= length && std::memcmp (data.getData(), text, length) == 0;
    }
};

/** What a file may get back, in its order. */
std::vector<KeptMarker> readKeptMarkers (const NamedValueSet& properties)
{
    std::vector<KeptMarker> markers;
    const int count = properties.getWithDefault ("markerCount", 0);

    for (int i = 0; i < count; ++i)
    {
        const Identifier dataName ("MarkerData" + String (i));

        if (! properties.contains (dataName))
            break;

        constexpr size_t mostBytes = 65533;
        KeptMarker marker { properties.getWithDefault ("Marker" + String (i), 0), {} };
        const bool whole = bytesFromText (properties[dataName].toString(), marker.data);

        const bool known = marker.code == JPEG_COM || (marker.code >= JPEG_APP0 && marker.code < JPEG_APP0 + 16);
        const bool writtenByLibrary = (marker.code == JPEG_APP0 && marker.beginsWith ("JFIF", 5))
                                      || (marker.code == adobeMarker && marker.beginsWith ("Adobe", 5));

        if (whole && known && ! writtenByLibrary && marker.data.getSize() <= mostBytes)
            markers.push_back (std::move (marker));
    }

    return markers;
}

/** Sets an orientation to 1, and takes out the thumbnail, which still lies on its side.
    @returns whether the EXIF data asked for a turn */
bool declareExifUpright (MemoryBlock& marker)
{
    auto* bytes = static_cast<uint8*> (marker.getData());
    std::vector<uint8> section (2 + marker.getSize()); // with room for the length bytes
    std::copy_n (bytes, marker.getSize(), section.begin() + 2);

    JpegMetadata metadata;
    ExifReader reader (metadata);
    reader.parseExifSection (section);

    if (metadata.orientation <= 1)
        return false;

    const auto [offset, format] = reader.orientationPlaces.front();
    writeExifInteger (bytes + ExifData::base + offset - 2, 1, format, reader.isBigEndian);

    // The first directory ends with the place of the second, which describes the thumbnail.
    ExifData exif (section);
    exif.isBigEndian = reader.isBigEndian;
    const size_t directory = exif.readInt (4), link = directory + 2 + 12 * (size_t) exif.readShort (directory);

    if (exif.has (link, 4))
        std::memset (bytes + ExifData::base + link - 2, 0, 4);

    return true;
}

/** The same number in XMP, as an attribute or an element. */
void declareXmpUpright (MemoryBlock& marker)
{
    constexpr std::string_view name ("tiff:Orientation");
    auto* text = static_cast<char*> (marker.getData());
    const std::string_view all (text, marker.getSize());

    for (auto at = all.find (name); at != all.npos; at = all.find (name, at + name.size()))
        if (const auto value = all.find_first_not_of ("=>\"' \t\r\n", at + name.size());
            value != all.npos && all[value] >= '2' && all[value] <= '8')
            text[value] = '1';
}

/** Photographs are turned upright when they are opened, so what goes back into the file must not ask for another turn.
 */
void declareUpright (std::vector<KeptMarker>& markers)
{
    bool wasTurned = false;

    for (auto& marker : markers)
        if (marker.code == JPEG_APP0 + 1 && marker.beginsWith ("Exif", 4))
            wasTurned = declareExifUpright (marker.data) || wasTurned;

    constexpr char xmpLabel[] = "http://ns.adobe.com/xap/1.0/";

    for (auto& marker : markers)
        if (wasTurned && marker.code == JPEG_APP0 + 1 && marker.beginsWith (xmpLabel, sizeof (xmpLabel)))
            declareXmpUpright (marker.data);
}

struct JpegWriter
{
    jpeg_compress_struct jpeg {};
    ErrorManager errors;
    jpeg_destination_mgr destination {};
    OutputStream* stream = nullptr;
    std::array<JOCTET, 65536> buffer;

    ~JpegWriter() { jpeg_destroy_compress (&jpeg); }

    static JpegWriter& of (j_compress_ptr jpeg) { return *static_cast<JpegWriter*> (jpeg->client_data); }

    static void reset (j_compress_ptr jpeg)
    {
        jpeg->dest->next_output_byte = of (jpeg).buffer.data();
        jpeg->dest->free_in_buffer = of (jpeg).buffer.size();
    }

    static void write (j_compress_ptr jpeg, size_t size)
    {
        if (size > 0 && ! of (jpeg).stream->write (of (jpeg).buffer.data(), size))
            ErrorManager::fail ((j_common_ptr) jpeg);
    }

    static boolean flush (j_compress_ptr jpeg)
    {
        write (jpeg, of (jpeg).buffer.size());
        reset (jpeg);
        return TRUE;
    }

    static void end (j_compress_ptr jpeg) { write (jpeg, of (jpeg).buffer.size() - jpeg->dest->free_in_buffer); }

    bool begin (int width, int height, int quality, int resX, int resY)
    {
        jpeg.err = errors.set();

        if (setjmp (errors.jump) != 0)
            return false;

        jpeg_create_compress (&jpeg);
        jpeg.client_data = this;
        destination.init_destination = reset;
        destination.empty_output_buffer = flush;
        destination.term_destination = end;
        jpeg.dest = &destination;

        jpeg.image_width = (JDIMENSION) width;
        jpeg.image_height = (JDIMENSION) height;
        jpeg.input_components = 3;
        jpeg.in_color_space = JCS_RGB;
        jpeg_set_defaults (&jpeg);

        jpeg.dct_method = JDCT_FLOAT;
        jpeg.optimize_coding = TRUE;
        jpeg.density_unit = 1;
        jpeg.X_density = (UINT16) resX;
        jpeg.Y_density = (UINT16) resY;
        jpeg_set_quality (&jpeg, quality, TRUE);
        jpeg_start_compress (&jpeg, TRUE);
        return true;
    }

    bool writeMarker (int code, const uint8* data, size_t size)
    {
        if (setjmp (errors.jump) != 0)
            return false;

        jpeg_write_marker (&jpeg, code, data, (unsigned int) size);
        return true;
    }

    bool writeRow (uint8* row)
    {
        if (setjmp (errors.jump) != 0)
            return false;

        return jpeg_write_scanlines (&jpeg, &row, 1) == 1;
    }

    bool finish()
    {
        if (setjmp (errors.jump) != 0)
            return false;

        jpeg_finish_compress (&jpeg);
        return true;
    }
};

bool writeKeptMarkers (JpegWriter& writer, const NamedValueSet& properties)
{
    auto markers = readKeptMarkers (properties);
    declareUpright (markers);

    return std::all_of (markers.begin(), markers.end(),
                        [&] (const KeptMarker& marker) {
                            return writer.writeMarker (marker.code, static_cast<const uint8*> (marker.data.getData()),
                                                       marker.data.getSize());
                        });
}
} // namespace

DecodedPicture decodeJpeg (const uint8* data, size_t size)
{
    const auto reader = std::make_unique<JpegReader>();
    auto& jpeg = reader->jpeg;

    // An empty area takes about a quarter of a bit for 8 x 8 pixels.
    if (! reader->readHeader (data, size) || ! isPlausibleSize (jpeg.image_width, jpeg.image_height, size, 4096)
        || ! reader->start())
        return {};

    const int width = (int) jpeg.output_width, height = (int) jpeg.output_height;
    const bool cmyk = reader->isCmyk(), inverted = jpeg.saw_Adobe_marker;
    DecodedPicture picture;
    picture.pixels = makeRef<SxImageRgbaBytes> (width, height);
    std::vector<uint8> row ((size_t) width * 4);

    for (int y = 0; y < height; ++y)
    {
        if (! reader->readRow (row.data()))
            return {};

        if (cmyk)
            convertCmykRow (row.data(), picture.pixels->getRowPointer (y), width, inverted);
        else
            convertRgbRow (row.data(), picture.pixels->getRowPointer (y), width);
    }

    auto& properties = picture.properties;
    properties.set ("originalImageHadAlpha", false);
    properties.set ("resX", 72);
    properties.set ("resY", 72);
    keepMarkers (jpeg, properties);
    keepResolution (jpeg, properties);
    readExif (jpeg, picture);

    if (! cmyk)
        picture.colourProfile = profileFromMarkers (properties);

    return reader->finish() ? picture : DecodedPicture();
}

bool encodeJpeg (const Image& source, OutputStream& stream, float quality)
{
    if (! source.isValid())
        return false;

    const auto& properties = *source.getProperties();
    int resX = roundToInt ((float) properties.getWithDefault ("resX", 72.0));
    int resY = roundToInt ((float) properties.getWithDefault ("resY", 72.0));

    if (jmin (resX, resY) < 1 || jmax (resX, resY) > 65535)
        resX = resY = 72;

    const auto image = source.getFormat() == Image::SingleChannel ? source.convertedToFormat (Image::ARGB) : source;
    const Image::BitmapData bitmap (image, Image::BitmapData::readOnly);
    const int percent = jlimit (0, 100, roundToInt ((quality < 0 ? 0.85f : quality) * 100.0f));
    const auto writer = std::make_unique<JpegWriter>();
    writer->stream = &stream;

    if (! writer->begin (bitmap.width, bitmap.height, percent, resX, resY) || ! writeKeptMarkers (*writer, properties))
        return false;

    const ColourTransform toProfile (profileFromMarkers (properties), false, ColourTransform::Pixels::rgb);
    const bool hasAlpha = bitmap.pixelFormat == Image::ARGB;
    std::vector<uint8> row ((size_t) bitmap.width * 3);

    for (int y = 0; y < bitmap.height; ++y)
    {
        const auto* in = bitmap.getLinePointer (y);

        for (size_t x = 0; x < row.size(); x += 3, in += bitmap.pixelStride)
        {
            const auto pixel = readStraightPixel (in, hasAlpha);
            row[x] = pixel.red;
            row[x + 1] = pixel.green;
            row[x + 2] = pixel.blue;
        }

        toProfile.apply (row.data(), (size_t) bitmap.width);

        if (! writer->writeRow (row.data()))
            return false;
    }

    return writer->finish();
}
