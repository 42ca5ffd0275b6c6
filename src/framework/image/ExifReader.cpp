#include "framework/image/ExifReader.h"

#include "framework/image/JpegDiagnostics.h"

#include <cstdio>

std::atomic<bool> exifWarningsSuppressed { false };

namespace
{
enum Format
{
    byteFormat = 1,
    asciiFormat,
    shortFormat,
    longFormat,
    rationalFormat,
    signedByteFormat,
    undefinedFormat,
    signedShortFormat,
    signedLongFormat,
    signedRationalFormat,
    floatFormat,
    doubleFormat
};

constexpr size_t entrySize = 12;
constexpr int makerNoteTag = 0x927c;

template <class Number>
Number readNative (const uint8* bytes)
{
    Number value;
    std::memcpy (&value, bytes, sizeof (value));
    return value;
}

std::string textOf (const ExifData& exif, size_t offset, size_t length)
{
    if (! exif.has (offset, length))
        return {};

    const auto* start = reinterpret_cast<const char*> (exif.at (offset));
    return { start, std::find (start, start + length, '\0') };
}

bool startsWithDigit (const std::string& text) { return ! text.empty() && text[0] >= '0' && text[0] <= '9'; }
}

size_t getExifFormatSize (int format)
{
    static const size_t sizes[] = { 0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8 };
    return format >= 0 && format < (int) std::size (sizes) ? sizes[format] : 0;
}

int ExifData::readShort (size_t offset) const
{
    if (! has (offset, 2))
        return 0;

    return isBigEndian ? ByteOrder::bigEndianShort (at (offset)) : ByteOrder::littleEndianShort (at (offset));
}

uint32 ExifData::readInt (size_t offset) const
{
    if (! has (offset, 4))
        return 0;

    return isBigEndian ? ByteOrder::bigEndianInt (at (offset)) : ByteOrder::littleEndianInt (at (offset));
}

double exifValueAsDouble (const ExifData& exif, size_t offset, int format)
{
    if (! exif.has (offset, getExifFormatSize (format)))
        return 0;

    const auto ratio = [] (double numerator, double denominator)
    { return denominator != 0 ? numerator / denominator : 0.0; };

    switch (format)
    {
        case byteFormat: return *exif.at (offset);
        case signedByteFormat: return (int8) *exif.at (offset);
        case shortFormat: return exif.readShort (offset);
        case signedShortFormat: return (int16) exif.readShort (offset);
        case longFormat: return exif.readInt (offset);
        case signedLongFormat: return (int32) exif.readInt (offset);
        case rationalFormat: return ratio (exif.readInt (offset), exif.readInt (offset + 4));
        case signedRationalFormat: return ratio ((int32) exif.readInt (offset), (int32) exif.readInt (offset + 4));
        case floatFormat: return readNative<float> (exif.at (offset));
        case doubleFormat: return readNative<double> (exif.at (offset));
        default: break;
    }

    reportExifWarning ("Illegal format code %d in Exif header", format);
    return 0;
}

bool writeExifInteger (uint8* dest, uint32 value, int format, bool isBigEndian)
{
    constexpr std::array writable { byteFormat, shortFormat, longFormat, signedByteFormat, signedLongFormat };

    if (std::find (writable.begin(), writable.end(), format) == writable.end())
        return false;

    const auto size = getExifFormatSize (format);

    for (size_t i = 0; i < size; ++i)
        dest[isBigEndian ? size - 1 - i : i] = (uint8) (value >> (8 * i));

    return true;
}

void reportExifWarning (const char* message, int first, int second)
{
    if (exifWarningsSuppressed)
        return;

    const auto file = jpegDiagnostics.fileName.isEmpty() ? String() : "'" + jpegDiagnostics.fileName + "' ";
    std::fprintf (stderr, "\nEXIF warning: %s\n", (file + String::formatted (message, first, second)).toRawUTF8());
}

struct ExifReader::Entry
{
    int tag = 0, format = 0;
    uint32 components = 0;
    size_t offset = 0, size = 0; // of the value

    double asDouble (const ExifData& exif) const
    {
        // A value without components has no bytes of its own.
        return size >= getExifFormatSize (format) ? exifValueAsDouble (exif, offset, format) : 0.0;
    }

    template <class Integer>
    Integer as (const ExifData& exif) const
    {
        using Limits = std::numeric_limits<Integer>;
        const double value = asDouble (exif);
        return std::isfinite (value) ? (Integer) jlimit ((double) Limits::min(), (double) Limits::max(), value) : 0;
    }
};

struct ExifReader::EntryWarnings
{
    int lowestFormat;
    const char* format;
    const char* components;
    const char* pointer;
};

bool ExifReader::readEntry (const ExifData& exif, size_t at, const EntryWarnings& warnings, Entry& entry)
{
    constexpr uint32 mostComponents = 65536;

    entry.tag = exif.readShort (at);
    entry.format = exif.readShort (at + 2);
    entry.components = exif.readInt (at + 4);
    entry.offset = at + 8;
    entry.size = (size_t) entry.components * getExifFormatSize (entry.format);

    if (entry.format < warnings.lowestFormat || entry.format > doubleFormat)
    {
        reportExifWarning (warnings.format, entry.format, entry.tag);
        return false;
    }

    if (entry.components > mostComponents)
    {
        reportExifWarning (warnings.components, (int) entry.components, entry.tag);
        return false;
    }

    if (entry.size > 4)
    {
        entry.offset = exif.readInt (at + 8);

        if (! exif.has (entry.offset, entry.size))
        {
            reportExifWarning (warnings.pointer, entry.tag);
            return false;
        }
    }

    return true;
}

void ExifReader::parseExifSection (std::vector<uint8>& section)
{
    printListing ("Exif header %d bytes long\n", (int) section.size());

    if (section.size() < 16 || std::memcmp (section.data() + 2, "Exif\0", 6) != 0)
    {
        reportExifWarning ("Incorrect Exif header");
        return;
    }

    ExifData exif (section);
    const std::string byteOrder (section.begin() + 8, section.begin() + 10);

    if (byteOrder != "II" && byteOrder != "MM")
    {
        reportExifWarning ("Invalid Exif alignment marker.");
        return;
    }

    isBigEndian = exif.isBigEndian = byteOrder == "MM";
    printListing (isBigEndian ? "Exif section in Motorola order\n" : "Exif section in Intel order\n");

    if (exif.readShort (2) != 0x2a)
    {
        reportExifWarning ("Invalid Exif start (1)");
        return;
    }

    const auto firstDirectory = exif.readInt (4);

    if (firstDirectory < 8 || firstDirectory > 16)
    {
        if (firstDirectory < 16 || firstDirectory + (uint64) 16 > section.size())
        {
            reportExifWarning ("invalid offset for first Exif IFD value");
            return;
        }

        reportExifWarning ("Suspicious offset of first Exif IFD value");
    }

    walkExifDirectory (exif, firstDirectory, 0);
    metadata.thumbnailAtEnd = metadata.thumbnailOffset >= metadata.largestExifOffset;
    dumpExifBytes (exif);

    if (focalPlaneXResolution != 0 && largestDimension != 0)
    {
        metadata.ccdWidth = (float) (largestDimension * focalPlaneUnitMM / focalPlaneXResolution);

        if (metadata.focalLength != 0 && metadata.focalLength35mmEquiv == 0 && metadata.ccdWidth > 0)
            metadata.focalLength35mmEquiv =
                (int) jmin (1.0e6, (double) metadata.focalLength / metadata.ccdWidth * 36 + 0.5);
    }
}

void ExifReader::walkLinkedDirectory (ExifData& exif, size_t target, int level)
{
    // The thumbnail pointers belong to the directory that holds them.
    const auto offset = std::exchange (thumbnailOffset, 0), size = std::exchange (thumbnailSize, 0);
    walkExifDirectory (exif, target, level);
    thumbnailOffset = offset;
    thumbnailSize = size;
}

void ExifReader::walkExifDirectory (ExifData& exif, size_t start, int level)
{
    constexpr int deepestLevel = 4;

    if (level > deepestLevel)
    {
        reportExifWarning ("Maximum Exif directory nesting exceeded (corrupt Exif header)");
        return;
    }

    if (! visitedDirectories.insert (start).second)
        return;

    const int numEntries = exif.readShort (start);
    const size_t end = start + 2 + entrySize * (size_t) numEntries;

    if (! exif.has (start, 2) || (end + 4 > exif.size() && end + 2 != exif.size() && end != exif.size()))
    {
        reportExifWarning ("Illegally sized Exif subdirectory (%d entries)", numEntries);
        return;
    }

    printListing ("(dir has %d entries)\n", numEntries);
    printMap ("Map: %05d-%05d: Directory\n", (int) start, (int) end + 4);

    static const EntryWarnings warnings { 0, "Illegal number format %d for tag %04x in Exif",
                                          "Too many components %d for tag %04x in Exif",
                                          "Illegal value pointer for tag %04x in Exif" };

    for (int i = 0; i < numEntries; ++i)
    {
        Entry entry;

        if (! readEntry (exif, start + 2 + entrySize * (size_t) i, warnings, entry))
            continue;

        if (entry.size > 4)
        {
            metadata.largestExifOffset = jmax (metadata.largestExifOffset, (uint32) entry.offset);
            printMap ("Map: %05d-%05d:   Data for tag %04x\n", (int) entry.offset, (int) (entry.offset + entry.size),
                      entry.tag);
        }

        listExifTagName (entry.tag, level);

        if (entry.tag != makerNoteTag)
            listExifValue (exif, entry.offset, entry.size, entry.format);

        applyTag (exif, entry, level);
    }

    if (const auto link = exif.readInt (end); link != 0)
    {
        constexpr size_t cutOff = 20; // an old tool left files that end shortly before the linked directory

        if (link <= exif.size())
        {
            printListing ("%s    Continued directory ", getListingIndent (level));
            walkLinkedDirectory (exif, link, level + 1);
        }
        else if (link >= exif.size() + cutOff)
            reportExifWarning ("Illegal subdirectory link in Exif header");
        else
            printListing ("The thumbnail was cut off by an old tool\n");

        metadata.largestExifOffset = jmax (metadata.largestExifOffset, link);
    }

    if (thumbnailOffset != 0)
    {
        metadata.thumbnailAtEnd = false;
        printMap ("Map: %05d-%05d: Thumbnail\n", (int) thumbnailOffset, (int) (thumbnailOffset + thumbnailSize));

        if (thumbnailOffset <= exif.size())
        {
            if (thumbnailSize > exif.size() - thumbnailOffset)
                printListing ("Thumbnail incorrectly placed in header\n");

            metadata.thumbnailOffset = thumbnailOffset;
            metadata.thumbnailSize = jmin (thumbnailSize, (uint32) exif.size() - thumbnailOffset);
            printListing ("Thumbnail size: %d bytes\n", (int) metadata.thumbnailSize);
        }
    }
}

void ExifReader::applyTag (ExifData& exif, const Entry& entry, int level)
{
    const auto number = [&] { return (float) entry.asDouble (exif); };
    const auto integer = [&] { return entry.as<int> (exif); };
    const auto ln2 = std::log (2.0);

    const auto setResolution = [&] (float& own, float& other)
    {
        if (level != 0)
            return;

        own = number();

        if (other == 0)
            other = own;
    };

    switch (entry.tag)
    {
        case 0x010f: metadata.cameraMake = textOf (exif, entry.offset, jmin (entry.size, (size_t) 31)); break;
        case 0x0110: metadata.cameraModel = textOf (exif, entry.offset, jmin (entry.size, (size_t) 39)); break;

        case 0x9003: // the original's date counts more than the others
            metadata.dateTime = textOf (exif, entry.offset, jmin (entry.size, (size_t) 19));
            readDate (exif, entry);
            break;

        case 0x0132:
        case 0x9004: readDate (exif, entry); break;

        case 0x9c9c:
            if (! metadata.comments.empty())
                printListing ("Further comment ignored\n");
            else if (entry.size > 1)
            {
                const auto length = jmin (entry.size, (size_t) 2000);
                metadata.comments.assign (reinterpret_cast<const char*> (exif.at (entry.offset)), length);
                metadata.commentWidthChars = (int) length / 2;
            }
            break;

        case 0x9286: readUserComment (exif, entry); break;

        case 0x829d: metadata.apertureFNumber = number(); break;

        case 0x9202:
        case 0x9205:
            if (metadata.apertureFNumber == 0)
                metadata.apertureFNumber = (float) std::exp (entry.asDouble (exif) * ln2 * 0.5);
            break;

        case 0x920a: metadata.focalLength = number(); break;
        case 0x9206: metadata.distance = number(); break;
        case 0x829a: metadata.exposureTime = number(); break;

        case 0x9201:
            if (metadata.exposureTime == 0)
                metadata.exposureTime = (float) (1 / std::exp (entry.asDouble (exif) * ln2));
            break;

        case 0x9209: metadata.flashUsed = integer(); break;
        case 0x0112: readOrientation (exif, entry); break;

        case 0xa002:
        case 0xa003: largestDimension = jmax (largestDimension, entry.asDouble (exif)); break;

        case 0xa20e: focalPlaneXResolution = entry.asDouble (exif); break;

        case 0xa210:
        {
            const int unit = integer();
            focalPlaneUnitMM = unit == 1 || unit == 2 ? 25.4
                               : unit == 3            ? 10
                               : unit == 4            ? 1
                               : unit == 5            ? 0.001
                                                      : focalPlaneUnitMM;
            break;
        }

        case 0x9204: metadata.exposureBias = number(); break;
        case 0xa403: metadata.whiteBalance = integer(); break;
        case 0x9208: metadata.lightSource = integer(); break;
        case 0x9207: metadata.meteringMode = integer(); break;
        case 0x8822: metadata.exposureProgram = integer(); break;

        case 0xa215:
            if (metadata.isoEquivalent == 0)
                metadata.isoEquivalent = integer();
            break;

        case 0x8827: metadata.isoEquivalent = integer(); break;
        case 0xa402: metadata.exposureMode = integer(); break;
        case 0xa404: metadata.digitalZoomRatio = number(); break;
        case 0xa405: metadata.focalLength35mmEquiv = integer(); break;
        case 0xa40c: metadata.distanceRange = integer(); break;

        case 0x0201: thumbnailOffset = entry.as<uint32> (exif); break;

        case 0x0202:
            thumbnailSize = entry.as<uint32> (exif);
            metadata.thumbnailSizeOffset = (int) entry.offset;
            break;

        case 0x8769:
        case 0xa005:
            printListing (entry.tag == 0x8769 ? "%s    Exif Dir:" : "%s    Interop Dir:", getListingIndent (level));

            if (const auto target = exif.readInt (entry.offset); target <= exif.size())
                walkLinkedDirectory (exif, target, level + 1);
            else
                reportExifWarning ("Illegal Exif or interop ofset directory link");
            break;

        case 0x8825:
            printListing ("%s    GPS info dir:", getListingIndent (level));

            if (const auto target = exif.readInt (entry.offset); target <= exif.size())
                readGpsDirectory (exif, target);
            else
                reportExifWarning ("Illegal GPS directory link in Exif");
            break;

        case 0x011a: setResolution (metadata.xResolution, metadata.yResolution); break;
        case 0x011b: setResolution (metadata.yResolution, metadata.xResolution); break;

        case 0x0128:
            if (level == 0)
                metadata.resolutionUnit = integer();
            break;

        case makerNoteTag: readMakerNote (exif, entry); break;
        default: break;
    }
}

void ExifReader::readDate (const ExifData& exif, const Entry& entry)
{
    constexpr int mostDates = 10;

    if (! startsWithDigit (metadata.dateTime))
        metadata.dateTime = textOf (exif, entry.offset, jmin (entry.size, (size_t) 19));

    if (metadata.dateTimeOffsets.size() < mostDates)
        metadata.dateTimeOffsets.push_back ((int) entry.offset);
    else
        reportExifWarning ("More than %d date fields in EXIF", mostDates);
}

void ExifReader::readUserComment (ExifData& exif, const Entry& entry)
{
    constexpr size_t longest = 1999;

    if (! metadata.comments.empty())
        printListing ("Multiple comments in exif header\n");

    if (! metadata.comments.empty() || entry.size == 0 || ! exif.has (entry.offset, entry.size))
        return;

    for (size_t last = entry.size; last-- > 0 && *exif.at (entry.offset + last) == ' ';)
        *exif.at (entry.offset + last) = 0;

    const auto length = jmin (entry.size, longest);
    size_t start = 0;

    // Eight characters may name the encoding.
    if (length >= 6 && std::memcmp (exif.at (entry.offset), "ASCII", 5) == 0)
    {
        for (start = 5; start < jmin (length, (size_t) 10); ++start)
            if (const auto c = *exif.at (entry.offset + start); c != 0 && c != ' ')
                break;

        if (start == jmin (length, (size_t) 10))
            return;
    }

    metadata.comments = textOf (exif, entry.offset + start, length - start);
}

void ExifReader::readOrientation (const ExifData& exif, const Entry& entry)
{
    if (orientationPlaces.size() >= 2)
    {
        reportExifWarning ("More than two orientation in Exif");
        return;
    }

    if (orientationPlaces.empty())
        metadata.orientation = entry.as<int> (exif);

    orientationPlaces.push_back ({ entry.offset, entry.format });

    if (metadata.orientation < 0 || metadata.orientation > 8)
    {
        reportExifWarning ("Undefined rotation value %d in Exif", metadata.orientation);
        metadata.orientation = 0;
    }
}

namespace
{
/** Degrees, minutes and seconds, each with the decimals that its denominator gives. */
std::string formatCoordinate (const ExifData& exif, size_t offset, int format)
{
    String text;

    for (size_t i = 0; i < 3; ++i)
    {
        const auto valueOffset = offset + i * getExifFormatSize (format);
        int decimals = 0;

        for (auto denominator = (int32) exif.readInt (valueOffset + 4); denominator > 1 && decimals < 6;
             denominator /= 10)
            ++decimals;

        const int width = 2 + decimals + (decimals > 0 ? 1 : 0);
        text << String::formatted ("%*.*f", width, decimals, exifValueAsDouble (exif, valueOffset, format))
             << (i == 0   ? "d "
                 : i == 1 ? "m "
                          : "s");
    }

    return text.substring (0, 29).toStdString();
}
}

void ExifReader::readGpsDirectory (const ExifData& exif, size_t start)
{
    static const EntryWarnings warnings { byteFormat, "Illegal number format %d for Exif gps tag %04x",
                                          "Too many components %d for Exif gps tag %04x",
                                          "Illegal value pointer for Exif gps tag %04x" };

    const int numEntries = exif.readShort (start);
    printListing ("(dir has %d entries)\n", numEntries);
    metadata.gpsInfoPresent = true;
    metadata.gpsLatitude = metadata.gpsLongitude = "? ?";
    metadata.gpsAltitude.clear();

    for (int i = 0; i < numEntries; ++i)
    {
        const auto at = start + 2 + entrySize * (size_t) i;

        if (! exif.has (at, entrySize))
        {
            reportExifWarning ("GPS info directory goes past end of exif");
            return;
        }

        Entry entry;

        if (! readEntry (exif, at, warnings, entry) || entry.size == 0)
            continue;

        listGpsTagName (entry.tag);
        listExifValue (exif, entry.offset, entry.size, entry.format);

        const auto setReference = [&] (std::string& text) { text[0] = (char) *exif.at (entry.offset); };
        const auto setCoordinate = [&] (std::string& text)
        {
            if (entry.format != rationalFormat)
                reportExifWarning ("Inappropriate format (%d) for Exif GPS coordinates!", entry.format);

            if (entry.components >= 3)
                text = text.substr (0, 2) + formatCoordinate (exif, entry.offset, entry.format);
        };

        auto& altitude = metadata.gpsAltitude;

        switch (entry.tag)
        {
            case 1: setReference (metadata.gpsLatitude); break;
            case 2: setCoordinate (metadata.gpsLatitude); break;
            case 3: setReference (metadata.gpsLongitude); break;
            case 4: setCoordinate (metadata.gpsLongitude); break;

            case 5: altitude.replace (0, 1, *exif.at (entry.offset) != 0 ? "-" : " "); break;

            case 6:
                altitude = (altitude.empty() ? " " : altitude.substr (0, 1))
                           + String::formatted ("%.2fm", entry.asDouble (exif)).substring (0, 18).toStdString();
                break;

            default: break;
        }
    }
}

// Only one maker's notes are understood; they are little-endian whatever the rest of the section is.
void ExifReader::readMakerNote (ExifData& exif, const Entry& note)
{
    if (metadata.cameraMake.find ("Canon") == std::string::npos)
        return listUnknownMakerNote (exif, note.offset, note.size);

    printListing ("(%d bytes)\n", (int) note.size);

    static const EntryWarnings warnings { byteFormat, "Illegal Exif number format %d for maker tag %04x",
                                          "Too many components (%d) for Exif maker tag %04x",
                                          "Illegal value pointer for Exif maker tag %04x" };

    const ScopedValueSetter<bool> littleEndian (exif.isBigEndian, false);
    const int numEntries = exif.readShort (note.offset);

    if (! exif.has (note.offset, 2 + entrySize * (size_t) numEntries))
    {
        reportExifWarning ("Illegally sized Exif makernote subdir (%d entries)", numEntries);
        return;
    }

    for (int i = 0; i < numEntries; ++i)
    {
        Entry entry;

        if (! readEntry (exif, note.offset + 2 + entrySize * (size_t) i, warnings, entry))
            continue;

        const auto shortAt = [&] (size_t index) { return exif.readShort (entry.offset + index * 2); };

        if (entry.tag == 1 && entry.components > 16 && entry.size >= 34)
        {
            const int speed = shortAt (16);

            if (speed >= 16 && speed <= 24)
                metadata.isoEquivalent = 50 << (speed - 16);
        }

        if (entry.tag == 4 && entry.format == shortFormat)
        {
            if (entry.components > 7)
            {
                static const std::map<int, int> lightSources { { 1, 1 }, { 2, 1 }, { 3, 3 }, { 4, 2 }, { 5, 4 } };

                if (const auto found = lightSources.find (shortAt (7)); found != lightSources.end())
                    metadata.lightSource = found->second;
            }

            if (entry.components > 19 && metadata.distance <= 0)
            {
                const int distance = shortAt (19);
                metadata.distance = distance == 65535 ? -1.0f : (float) distance / 100.0f;
            }
        }
    }
}
