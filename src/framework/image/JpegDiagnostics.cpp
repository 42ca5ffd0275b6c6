#include "framework/image/JpegDiagnostics.h"

#include "framework/image/ExifReader.h"

#include <cstdarg>
#include <cstdio>

JpegDiagnostics jpegDiagnostics;

namespace
{
constexpr int textFormat = 2, undefinedFormat = 7;

const std::map<int, const char*> tagNames { { 0x0001, "InteroperabilityIndex" },
                                            { 0x0002, "InteroperabilityVersion" },
                                            { 0x0100, "ImageWidth" },
                                            { 0x0101, "ImageLength" },
                                            { 0x0102, "BitsPerSample" },
                                            { 0x0103, "Compression" },
                                            { 0x0106, "PhotometricInterpretation" },
                                            { 0x010a, "FillOrder" },
                                            { 0x010d, "DocumentName" },
                                            { 0x010e, "ImageDescription" },
                                            { 0x010f, "Make" },
                                            { 0x0110, "Model" },
                                            { 0x0111, "StripOffsets" },
                                            { 0x0112, "Orientation" },
                                            { 0x0115, "SamplesPerPixel" },
                                            { 0x0116, "RowsPerStrip" },
                                            { 0x0117, "StripByteCounts" },
                                            { 0x011a, "XResolution" },
                                            { 0x011b, "YResolution" },
                                            { 0x011c, "PlanarConfiguration" },
                                            { 0x0128, "ResolutionUnit" },
                                            { 0x012d, "TransferFunction" },
                                            { 0x0131, "Software" },
                                            { 0x0132, "DateTime" },
                                            { 0x013b, "Artist" },
                                            { 0x013e, "WhitePoint" },
                                            { 0x013f, "PrimaryChromaticities" },

                                            { 0x0200, "JPEGProc" },
                                            { 0x0201, "JPEGInterchangeFormat" },
                                            { 0x0202, "JPEGInterchangeFormatLength" },
                                            { 0x0211, "YCbCrCoefficients" },
                                            { 0x0212, "YCbCrSubSampling" },
                                            { 0x0213, "YCbCrPositioning" },
                                            { 0x0214, "ReferenceBlackWhite" },
                                            { 0x1001, "RelatedImageWidth" },
                                            { 0x1002, "RelatedImageLength" },
                                            { 0x828d, "CFARepeatPatternDim" },
                                            { 0x828e, "CFAPattern" },
                                            { 0x828f, "BatteryLevel" },
                                            { 0x8298, "Copyright" },
                                            { 0x829a, "ExposureTime" },
                                            { 0x829d, "FNumber" },
                                            { 0x83bb, "IPTC/NAA" },
                                            { 0x8769, "ExifIFDPointer" },
                                            { 0x8773, "InterColorProfile" },
                                            { 0x8822, "ExposureProgram" },
                                            { 0x8824, "SpectralSensitivity" },
                                            { 0x8825, "GPSInfoIFDPointer" },
                                            { 0x8827, "ISOSpeedRatings" },
                                            { 0x8828, "OECF" },
                                            { 0x9000, "ExifVersion" },
                                            { 0x9003, "DateTimeOriginal" },
                                            { 0x9004, "DateTimeDigitized" },
                                            { 0x9101, "ComponentsConfiguration" },
                                            { 0x9102, "CompressedBitsPerPixel" },
                                            { 0x9201, "ShutterSpeedValue" },
                                            { 0x9202, "ApertureValue" },
                                            { 0x9203, "BrightnessValue" },
                                            { 0x9204, "ExposureBiasValue" },
                                            { 0x9205, "MaxApertureValue" },
                                            { 0x9206, "SubjectDistance" },
                                            { 0x9207, "MeteringMode" },
                                            { 0x9208, "LightSource" },
                                            { 0x9209, "Flash" },
                                            { 0x920a, "FocalLength" },
                                            { 0x9214, "SubjectArea" },
                                            { 0x927c, "MakerNote" },
                                            { 0x9286, "UserComment" },
                                            { 0x9290, "SubSecTime" },
                                            { 0x9291, "SubSecTimeOriginal" },
                                            { 0x9292, "SubSecTimeDigitized" },
                                            { 0x9c9b, "XPTitle" },
                                            { 0x9c9c, "XPComment" },
                                            { 0x9c9d, "XPAuthor" },
                                            { 0x9c9e, "XPKeywords" },
                                            { 0x9c9f, "XPSubject" },
                                            { 0xa000, "FlashpixVersion" },
                                            { 0xa001, "ColorSpace" },
                                            { 0xa002, "PixelXDimension" },
                                            { 0xa003, "PixelYDimension" },
                                            { 0xa004, "RelatedSoundFile" },
                                            { 0xa005, "InteroperabilityIFDPointer" },
                                            { 0xa20b, "FlashEnergy" },
                                            { 0xa20c, "SpatialFrequencyResponse" },
                                            { 0xa20e, "FocalPlaneXResolution" },
                                            { 0xa20f, "FocalPlaneYResolution" },
                                            { 0xa210, "FocalPlaneResolutionUnit" },
                                            { 0xa214, "SubjectLocation" },
                                            { 0xa215, "ExposureIndex" },
                                            { 0xa217, "SensingMethod" },
                                            { 0xa300, "FileSource" },
                                            { 0xa301, "SceneType" },
                                            { 0xa302, "CFAPattern" },
                                            { 0xa401, "CustomRendered" },
                                            { 0xa402, "ExposureMode" },
                                            { 0xa403, "WhiteBalance" },
                                            { 0xa404, "DigitalZoomRatio" },
                                            { 0xa405, "FocalLengthIn35mmFilm" },
                                            { 0xa406, "SceneCaptureType" },
                                            { 0xa407, "GainControl" },
                                            { 0xa408, "Contrast" },
                                            { 0xa409, "Saturation" },
                                            { 0xa40a, "Sharpness" },
                                            { 0xa40c, "SubjectDistanceRange" },
                                            { 0xa420, "ImageUniqueID" } };

constexpr const char* gpsTagNames[] = { "VersionID",       "LatitudeRef",
                                        "Latitude",        "LongitudeRef",
                                        "Longitude",       "AltitudeRef",
                                        "Altitude",        "TimeStamp",
                                        "Satellites",      "Status",
                                        "MeasureMode",     "DOP",
                                        "SpeedRef",        "Speed",
                                        "TrackRef",        "Track",
                                        "ImgDirectionRef", "ImgDirection",
                                        "MapDatum",        "DestLatitudeRef",
                                        "DestLatitude",    "DestLongitudeRef",
                                        "DestLongitude",   "DestBearingRef",
                                        "DestBearing",     "DestDistanceRef",
                                        "DestDistance",    "ProcessingMethod",
                                        "AreaInformation", "DateStamp" };

char printable (uint8 byte) { return byte >= 32 && byte < 127 ? (char) byte : '?'; }
}

void printListing (const char* format, ...)
{
    if (! isListing())
        return;

    va_list arguments;
    va_start (arguments, format);
    std::vprintf (format, arguments);
    va_end (arguments);
}

void printMap (const char* format, ...)
{
    if (! jpegDiagnostics.dumpsMap)
        return;

    va_list arguments;
    va_start (arguments, format);
    std::vprintf (format, arguments);
    va_end (arguments);
}

const char* getListingIndent (int level)
{
    constexpr int deepest = 5, step = 4;
    static const std::string blanks (deepest * step, ' ');
    return blanks.c_str() + (deepest - jlimit (0, deepest, level)) * step;
}

void listExifTagName (int tag, int level)
{
    if (const auto name = tagNames.find (tag); name != tagNames.end())
        printListing ("%s    %s = ", getListingIndent (level), name->second);
    else
        printListing ("%s    Unknown Tag %04x Value = ", getListingIndent (level), tag);
}

void listGpsTagName (int tag)
{
    if (tag < (int) std::size (gpsTagNames))
        printListing ("        GPS%s =", gpsTagNames[tag]);
    else
        printListing ("        Illegal GPS tag %04x=", tag);
}

void listExifValue (const ExifData& exif, size_t offset, size_t size, int format)
{
    constexpr size_t mostNumbers = 16;
    const auto step = getExifFormatSize (format);

    if (! isListing())
        return;

    if (step == 0 || ! exif.has (offset, size))
        return printListing ("\n");

    if (format == textFormat || format == undefinedFormat)
    {
        std::string text;

        for (size_t i = 0; i < size; ++i)
            if (const auto byte = *exif.at (offset + i); byte != 0)
                text += printable (byte);

        return printListing ("\"%s\"\n", text.c_str());
    }

    for (size_t i = 0; i < jmin (size / step, mostNumbers); ++i)
        printListing ("%s%.10g", i > 0 ? ", " : "", exifValueAsDouble (exif, offset + i * step, format));

    printListing ("%s\n", size / step > mostNumbers ? "..." : "");
}

void listUnknownMakerNote (const ExifData& exif, size_t offset, size_t size)
{
    constexpr size_t mostBytes = 11;

    for (size_t i = 0; i < jmin (size, mostBytes) && exif.has (offset + i, 1); ++i)
        printListing (" %02x", *exif.at (offset + i));

    printListing ("%s (%d bytes)\n", size > mostBytes ? "..." : "", (int) size);
}

void dumpExifBytes (const ExifData& exif)
{
    constexpr size_t bytesInLine = 10;
    printMap ("Map: %05d- End of exif\n", (int) exif.size());

    for (size_t start = 0; jpegDiagnostics.dumpsMap && start < exif.size(); start += bytesInLine)
    {
        printMap ("Map: %05d ", (int) start);

        for (auto i = start; i < jmin (start + bytesInLine, exif.size()); ++i)
            printMap (" %02x", *exif.at (i));

        printMap ("\n");
    }
}

void listXmpText (const std::vector<uint8>& section)
{
    constexpr size_t longestLine = 100;
    std::string line;
    printListing ("XMP section, %d bytes\n", (int) section.size());

    for (size_t i = 0; isListing() && i < section.size(); ++i)
    {
        if (section[i] != '\n')
            line += printable (section[i]);

        if (section[i] != '\n' && line.size() < longestLine && i + 1 < section.size())
            continue;

        if (line.find_first_not_of (' ') != std::string::npos)
            printListing ("%s\n", line.c_str());

        line.clear();
    }
}

// A table: its number, how many codes there are of each of 16 lengths, and their values.
void listHuffmanTables (const std::vector<uint8>& section)
{
    constexpr size_t lengths = 16;

    if (! isListing (JpegDiagnostics::listTableHeaders))
        return;

    const bool withContents = isListing (JpegDiagnostics::listTableContents);
    printListing ("DHT (length %d bytes)\n", (int) section.size());

    for (size_t at = 2; at + lengths < section.size();)
    {
        printListing ("  table %d\n", section[at]);
        const auto* counts = &section[at + 1];
        at += 1 + lengths;

        for (size_t bits = 1; bits <= lengths; ++bits)
        {
            const unsigned count = counts[bits - 1];

            if (withContents)
            {
                printListing ("  bits %2d (codes=%3u) ", (int) bits, count);

                for (auto i = at; i < jmin (at + count, section.size()); ++i)
                    printListing ("  $%02x ", section[i]);

                printListing ("\n");
            }

            at += count;
        }
    }
}

void listQuantisationTable (int index, int precision, const std::array<int, 64>& values)
{
    if (isListing (JpegDiagnostics::listTableHeaders))
        printListing ("DQT:  table %d precision %d\n", index, precision);

    for (size_t i = 0; isListing (JpegDiagnostics::listTableContents) && i < values.size(); ++i)
        printListing ("%5u %s", (unsigned) values[i], i % 8 == 7 ? "\n" : "");
}
