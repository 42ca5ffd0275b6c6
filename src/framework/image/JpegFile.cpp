#include "framework/image/JpegFile.h"

#include "framework/image/JpegDiagnostics.h"

#include <cstdio>

namespace
{
enum Marker
{
    huffmanTables = 0xc4,
    startOfImage = 0xd8,
    endOfImage = 0xd9,
    startOfScan = 0xda,
    quantisationTables = 0xdb,
    app0 = 0xe0,
    app1 = 0xe1,
    app13 = 0xed,
    comment = 0xfe
};

bool isFrame (int marker)
{
    return marker >= 0xc0 && marker <= 0xcf && marker != huffmanTables && marker != 0xc8 && marker != 0xcc;
}

bool beginsWith (const JpegSection& section, const char* text, size_t length)
{
    return section.data.size() >= 2 + length && std::memcmp (section.data.data() + 2, text, length) == 0;
}

void complain (const char* message)
{
    if (! exifWarningsSuppressed)
        std::fputs (message, stderr);
}

/** The next byte, or -1 at the end. */
int readByte (InputStream& stream)
{
    uint8 byte = 0;
    return stream.read (&byte, 1) == 1 ? byte : -1;
}

/** Finds the next marker, which any number of 0xFF bytes may announce; -1 at the end. */
int readMarker (InputStream& stream)
{
    constexpr int usualPadding = 10;
    int previous = 0;

    for (int count = 0;; ++count)
    {
        const int byte = readByte (stream);

        if (byte < 0)
            return -1;

        if (byte != 0xff && previous == 0xff)
        {
            if (count > usualPadding)
                reportExifWarning ("Extraneous %d padding bytes before section %02X", count - 1, byte);

            return byte;
        }

        previous = byte;
    }
}

// The tables of quality 50, in the order of the file.
const std::array<int, 64> luminanceTable { 16, 11, 12,  14,  12,  10, 16, 14,  13,  14,  18,  17,  16, 19,  24,  40,
                                           26, 24, 22,  22,  24,  49, 35, 37,  29,  40,  58,  51,  61, 60,  57,  51,
                                           56, 55, 64,  72,  92,  78, 64, 68,  87,  69,  55,  56,  80, 109, 81,  87,
                                           95, 98, 103, 104, 103, 62, 77, 113, 121, 112, 100, 120, 92, 101, 103, 99 };

const std::array<int, 64> chrominanceTable = []
{
    std::array<int, 64> table;
    table.fill (99);
    constexpr std::array start { 17, 18, 18, 24, 21, 24, 47, 26, 26, 47, 99, 66, 56, 66 };
    std::copy (start.begin(), start.end(), table.begin());
    return table;
}();
}

JpegFile& getJpegFile()
{
    static JpegFile file;
    return file;
}

void JpegFile::resetJpegSections()
{
    sections.clear();
    holdsImageData = false;
}

bool JpegFile::readJpegFile (const String& path, int mode)
{
    FileInputStream file (File::getCurrentWorkingDirectory().getChildFile (path));

    if (! file.openedOk())
    {
        complain (("can't open '" + path + "'\n").toRawUTF8());
        return false;
    }

    BufferedInputStream stream (file, 65536);

    if (readJpegSections (stream, mode) || mode == acceptNoJpeg)
        return true;

    complain (("Not JPEG: " + path + "\n").toRawUTF8());
    resetJpegSections();
    metadata = {};
    return false;
}

bool JpegFile::readJpegSections (InputStream& stream, int mode)
{
    if (readByte (stream) != 0xff || readByte (stream) != startOfImage)
        return false;

    metadata.jfifXDensity = metadata.jfifYDensity = 300;
    metadata.jfifUnits = 1;
    metadata.orientation = 0;
    bool commentTaken = false;

    for (;;)
    {
        const int marker = readMarker (stream);
        const int high = readByte (stream), low = readByte (stream);
        const int length = high * 256 + low;

        if (marker < 0 || high < 0 || low < 0 || length < 2)
            return false;

        JpegSection section { marker, std::vector<uint8> ((size_t) length) };
        section.data[0] = (uint8) high;
        section.data[1] = (uint8) low;

        if (length > 2 && stream.read (section.data.data() + 2, length - 2) != length - 2)
            return false;

        if (marker == endOfImage)
        {
            complain ("No image in jpeg!\n");
            return false;
        }

        handleSection (std::move (section), mode, commentTaken);

        if (marker == startOfScan)
        {
            if ((mode & readJpegImage) != 0)
            {
                MemoryBlock rest;
                stream.readIntoMemoryBlock (rest);
                auto* start = static_cast<const uint8*> (rest.getData());
                sections.push_back ({ JpegSection::imageData, { start, start + rest.getSize() } });
                holdsImageData = true;
            }

            return true;
        }
    }
}

void JpegFile::handleSection (JpegSection section, int mode, bool& commentTaken)
{
    const bool keepsMetadata = (mode & readJpegMetadata) != 0;

    if (isFrame (section.type))
        readFrame (section);

    switch (section.type)
    {
        case quantisationTables: estimateJpegQuality (section); break;

        case huffmanTables: listHuffmanTables (section.data); break;
        case startOfScan: break;

        case app0: readJfif (section); return;

        case app1:
            if (! keepsMetadata)
                return;

            if (beginsWith (section, "Exif", 4))
                readExif (section);
            else if (beginsWith (section, "http:", 5))
            {
                section.type = JpegSection::xmp;
                listXmpText (section.data);
            }
            else
                return;

            break;

        case app13:
            if (! keepsMetadata)
                return;

            printListing ("IPTC section, %d bytes\n", (int) section.data.size());
            break;

        case comment:
            if (! keepsMetadata || std::exchange (commentTaken, true))
                return;

            readComment (section);
            printListing ("COM marker comment: %s\n", metadata.comments.c_str());
            break;

        default:
            if (! isFrame (section.type))
                printListing ("Jpeg section marker 0x%02x size %d\n", section.type, (int) section.data.size());

            break;
    }

    sections.push_back (std::move (section));
}

void JpegFile::readExif (JpegSection& section)
{
    ExifReader reader (metadata);
    reader.parseExifSection (section.data);
    exifIsBigEndian = reader.isBigEndian;
    orientationPlaces = reader.orientationPlaces;
}

void JpegFile::readFrame (const JpegSection& section)
{
    if (section.data.size() < 8)
        return;

    metadata.height = ByteOrder::bigEndianShort (section.data.data() + 3);
    metadata.width = ByteOrder::bigEndianShort (section.data.data() + 5);
    metadata.isColor = section.data[7] == 3;
    metadata.process = section.type;
    printListing ("JPEG image is %uw * %uh, %d color components, %d bits per sample\n", (unsigned) metadata.width,
                  (unsigned) metadata.height, section.data[7], section.data[2]);
}

void JpegFile::readJfif (const JpegSection& section)
{
    if (! beginsWith (section, "JFIF", 5))
        complain ("Header missing JFIF marker\n");

    if (section.data.size() < 16)
    {
        complain ("Jfif header too short\n");
        return;
    }

    metadata.jfifPresent = true;
    metadata.jfifUnits = section.data[9];
    metadata.jfifXDensity = ByteOrder::bigEndianShort (section.data.data() + 10);
    metadata.jfifYDensity = ByteOrder::bigEndianShort (section.data.data() + 12);

    constexpr const char* units[] = { "(aspect ratio)", "(dots per inch)", "(dots per cm)", "(unknown)" };
    printListing ("JFIF SOI marker: Units: %d %s", section.data[9], units[jmin (3, (int) section.data[9])]);
    printListing ("  X-density=%d Y-density=%d\n", (int) metadata.jfifXDensity, (int) metadata.jfifYDensity);

    if (isListing() && (section.data[14] != 0 || section.data[15] != 0))
        complain ("Ignoring jfif header thumbnail\n");
}

void JpegFile::readComment (const JpegSection& section)
{
    const auto end = jmin (section.data.size(), (size_t) 2000);
    metadata.comments.clear();
    metadata.commentWidthChars = 0;

    for (size_t i = 2; i < end; ++i)
    {
        const auto c = section.data[i];

        if (c == '\r' && i + 1 < end && section.data[i + 1] == '\n')
            continue;

        metadata.comments += c < 32 && c != '\t' && c != '\n' ? '?' : (char) c;
    }
}

// The encoder has scaled the standard tables by its quality.
void JpegFile::estimateJpegQuality (const JpegSection& section)
{
    const std::array<int, 64>* reference = nullptr;
    size_t at = 2;

    while (at < section.data.size())
    {
        const int index = section.data[at] & 15;
        const size_t valueSize = (section.data[at] >> 4) != 0 ? 2 : 1;
        ++at;

        if (at + 64 * valueSize > section.data.size())
            return;

        if (index < 2)
            reference = index == 0 ? &luminanceTable : &chrominanceTable;

        std::array<int, 64> values;

        for (auto& value : values)
        {
            value = valueSize == 2 ? ByteOrder::bigEndianShort (section.data.data() + at) : section.data[at];
            at += valueSize;
        }

        listQuantisationTable (index, (int) valueSize * 8, values);

        if (reference == nullptr)
            continue;

        double scale = 0, meanSquare = 0;

        for (size_t i = 0; i < values.size(); ++i)
        {
            const double percent = 100.0 * values[i] / (*reference)[i];
            scale += percent / 64;
            meanSquare += percent * percent / 64;
        }

        const bool allOnes = std::count (values.begin(), values.end(), 1) == 64;
        const double quality = allOnes ? 100 : scale <= 100 ? (200 - scale) / 2 : 5000 / scale;
        printListing ("Approximate quality factor for qtable %d: %.0f (scale %.2f, var %.2f)\n", index, quality, scale,
                      meanSquare - scale * scale);

        if (index == 0 && ! isListing())
            metadata.qualityGuess = (int) (quality + 0.5);
    }
}
