#include "framework/image/JpegListing.h"

#include "framework/image/JpegDiagnostics.h"
#include "framework/image/JpegEditing.h"

#include <cstdio>

namespace
{
using Texts = std::map<int, const char*>;

const Texts orientations { { 2, "flip horizontal" }, { 3, "rotate 180" }, { 4, "flip vertical" }, { 5, "transpose" },
                           { 6, "rotate 90" },       { 7, "transverse" }, { 8, "rotate 270" } };

const Texts flashModes { { 5, " (Strobe light not detected)" },
                         { 7, " (Strobe light detected) " },
                         { 9, " (manual)" },
                         { 13, " (manual, return light not detected)" },
                         { 15, " (manual, return light  detected)" },
                         { 24, " (auto)" },
                         { 25, " (auto)" },
                         { 29, " (auto, return light not detected)" },
                         { 31, " (auto, return light detected)" },
                         { 65, " (red eye reduction mode)" },
                         { 69, " (red eye reduction mode return light not detected)" },
                         { 71, " (red eye reduction mode return light  detected)" },
                         { 73, " (manual, red eye reduction mode)" },
                         { 77, " (manual, red eye reduction mode, return light not detected)" },
                         { 79, " (red eye reduction mode, return light detected)" },
                         { 89, " (auto, red eye reduction mode)" },
                         { 93, " (auto, red eye reduction mode, return light not detected)" },
                         { 95, " (auto, red eye reduction mode, return light detected)" } };

const Texts whiteBalances { { 0, "Auto" }, { 1, "Manual" } };

const Texts lightSources { { 1, "Daylight" }, { 2, "Fluorescent" },  { 3, "Incandescent" },
                           { 4, "Flash" },    { 9, "Fine weather" }, { 11, "Shade" } };

const Texts meteringModes { { 1, "average" }, { 2, "center weight" }, { 3, "spot" },   { 4, "multi spot" },
                            { 5, "pattern" }, { 6, "partial" },       { 255, "other" } };

const Texts exposurePrograms { { 1, "Manual" },
                               { 2, "program (auto)" },
                               { 3, "aperture priority (semi-auto)" },
                               { 4, "shutter priority (semi-auto)" },
                               { 5, "Creative Program (based towards depth of field)" },
                               { 6, "Action program (based towards fast shutter speed)" },
                               { 7, "Portrait Mode" },
                               { 8, "LandscapeMode " } };

const Texts exposureModes { { 1, "Manual" }, { 2, "Auto bracketing" } };

const Texts focusRanges { { 1, "macro" }, { 2, "close" }, { 3, "distant" } };

const Texts processes { { 0xc1, "Extended sequential" },
                        { 0xc2, "Progressive" },
                        { 0xc3, "Lossless" },
                        { 0xc5, "Differential sequential" },
                        { 0xc6, "Differential progressive" },
                        { 0xc7, "Differential lossless" },
                        { 0xc9, "Extended sequential, arithmetic coding" },
                        { 0xca, "Progressive, arithmetic coding" },
                        { 0xcb, "Lossless, arithmetic coding" },
                        { 0xcd, "Differential sequential, arithmetic coding" },
                        { 0xce, "Differential progressive, arithmetic coding" },
                        { 0xcf, "Differential lossless, arithmetic coding" } };

const Texts iptcLabels { { 5, "Object Name" },
                         { 10, "(C)Flag" },
                         { 15, "Category" },
                         { 20, "SuplementalCategories" },
                         { 25, "Keywords" },
                         { 40, "Spec. Instr." },
                         { 45, "Country Code" },
                         { 55, "DateCreated" },
                         { 60, "Time Created" },
                         { 80, "Byline" },
                         { 85, "Byline Title" },
                         { 90, "City" },
                         { 92, "Sub Location" },
                         { 95, "State" },
                         { 100, "Ref. Service" },
                         { 101, "Country" },
                         { 103, "OriginalTransmissionReference" },
                         { 105, "Headline" },
                         { 110, "Credit" },
                         { 115, "Source" },
                         { 116, "(C)Notice" },
                         { 120, "Caption" },
                         { 122, "Author" },
                         { 130, "Image type" } };

const char* find (const Texts& texts, int key, const char* otherwise = "")
{
    const auto found = texts.find (key);
    return found != texts.end() ? found->second : otherwise;
}

/** A label up to its colon, then the text. */
void addLine (String& listing, const char* label, const String& text)
{
    listing << String (label).paddedRight (' ', 13) << ": " << text << "\n";
}

String describeComment (const JpegMetadata& photo)
{
    if (photo.commentWidthChars > 0)
    {
        String text;

        for (size_t i = 0; i + 1 < photo.comments.size(); i += 2)
            if (const int c = (uint8) photo.comments[i] | (uint8) photo.comments[i + 1] << 8; c != 0)
                text << String::charToString ((juce_wchar) c);

        return text;
    }

    return String::fromUTF8 (photo.comments.data(), (int) photo.comments.size())
        .trimCharactersAtEnd ("\n")
        .replace ("\n", "\nComment      : ");
}

String formatted (const char* format, double value) { return String::formatted (format, value); }

bool isFlashUsed (const JpegMetadata& photo) { return photo.flashUsed >= 0 && (photo.flashUsed & 1) != 0; }

int reciprocal (float value) { return (int) jlimit (-1.0e9, 1.0e9, 0.5 + 1.0 / value); }
}

String describeJpeg (const JpegFile& jpeg, bool withFileLines)
{
    const auto& photo = jpeg.metadata;
    String listing;

    if (withFileLines)
    {
        addLine (listing, "File name", photo.fileName);
        addLine (listing, "File size", String (photo.fileSize) + " bytes");
        addLine (listing, "File date", fileDateText (jpeg));
    }

    if (! photo.cameraMake.empty())
    {
        addLine (listing, "Camera make", photo.cameraMake);
        addLine (listing, "Camera model", photo.cameraModel);
    }

    if (! photo.dateTime.empty())
        addLine (listing, "Date/Time", photo.dateTime);

    addLine (listing, "Resolution", String (photo.width) + " x " + String (photo.height));

    if (photo.orientation > 1)
        addLine (listing, "Orientation", find (orientations, photo.orientation));

    if (! photo.isColor)
        addLine (listing, "Color/bw", "Black and white");

    if (photo.flashUsed >= 0)
        addLine (listing, "Flash used",
                 (isFlashUsed (photo) ? "Yes" : "No") + String (find (flashModes, photo.flashUsed)));

    if (photo.focalLength != 0)
        addLine (listing, "Focal length",
                 formatted ("%4.1fmm", photo.focalLength)
                     + (photo.focalLength35mmEquiv != 0
                            ? "  (35mm equivalent: " + String (photo.focalLength35mmEquiv) + "mm)"
                            : String()));

    if (photo.digitalZoomRatio > 1)
        addLine (listing, "Digital Zoom", formatted ("%1.3fx", photo.digitalZoomRatio));

    if (photo.ccdWidth != 0)
        addLine (listing, "CCD width", formatted ("%4.2fmm", photo.ccdWidth));

    if (photo.exposureTime != 0)
        addLine (
            listing, "Exposure time",
            formatted (photo.exposureTime < 0.01f ? "%6.4f s " : "%5.3f s ", photo.exposureTime)
                + (photo.exposureTime <= 0.5f ? " (1/" + String (reciprocal (photo.exposureTime)) + ")" : String()));

    if (photo.apertureFNumber != 0)
        addLine (listing, "Aperture", formatted ("f/%3.1f", photo.apertureFNumber));

    if (photo.distance != 0)
        addLine (listing, "Focus dist.",
                 photo.distance < 0 ? String ("Infinite") : formatted ("%4.2fm", photo.distance));

    if (photo.isoEquivalent != 0)
        addLine (listing, "ISO equiv.", String::formatted ("%2d", photo.isoEquivalent));

    if (photo.exposureBias != 0)
        addLine (listing, "Exposure bias", formatted ("%4.2f", photo.exposureBias));

    const auto addKnown = [&] (const char* label, const Texts& texts, int value)
    {
        if (texts.count (value) != 0)
            addLine (listing, label, find (texts, value));
    };

    addKnown ("Whitebalance", whiteBalances, photo.whiteBalance);
    addKnown ("Light Source", lightSources, photo.lightSource);

    if (photo.meteringMode > 0)
        addLine (
            listing, "Metering Mode",
            find (meteringModes, photo.meteringMode, ("unknown (" + String (photo.meteringMode) + ")").toRawUTF8()));

    addKnown ("Exposure", exposurePrograms, photo.exposureProgram);
    addKnown ("Exposure Mode", exposureModes, photo.exposureMode);

    if (photo.distanceRange != 0)
        addLine (listing, "Focus range", find (focusRanges, photo.distanceRange));

    constexpr int baseline = 0xc0;

    if (photo.process != baseline)
        addLine (listing, "Jpeg process", find (processes, photo.process, "Unknown"));

    if (photo.gpsInfoPresent)
    {
        addLine (listing, "GPS Latitude", photo.gpsLatitude);
        addLine (listing, "GPS Longitude", photo.gpsLongitude);

        if (! photo.gpsAltitude.empty())
            addLine (listing, "GPS Altitude", photo.gpsAltitude);
    }

    if (photo.qualityGuess != 0)
        addLine (listing, "JPEG Quality", String (photo.qualityGuess));

    if (! photo.comments.empty())
        addLine (listing, "Comment", describeComment (photo));

    return listing;
}

String describeJpegConcisely (const JpegFile& jpeg)
{
    const auto& photo = jpeg.metadata;
    String line;
    line << "\"" << photo.fileName << "\" " << (int) photo.width << "x" << (int) photo.height;

    if (photo.exposureTime != 0)
        line << (photo.exposureTime <= 0.5f ? " (1/" + String (reciprocal (photo.exposureTime)) + ")"
                                            : formatted (" (%1.1f)", photo.exposureTime));

    if (photo.apertureFNumber != 0)
        line << formatted (" f/%3.1f", photo.apertureFNumber);

    if (photo.focalLength35mmEquiv != 0)
        line << " f(35)=" << photo.focalLength35mmEquiv << "mm";

    return line + (isFlashUsed (photo) ? " (flash)" : "") + (photo.isColor ? "" : " (bw)") + "\n";
}

String describeIptcSection (const JpegSection& section)
{
    constexpr size_t shortest = 24, resourceHeader = 6;
    constexpr int iptcResource = 0x0404, datasetMarker = 0x1c;
    const auto& data = section.data;
    const auto has = [&] (size_t at, size_t count) { return at <= data.size() && count <= data.size() - at; };
    const auto shortAt = [&] (size_t at) { return (size_t) ByteOrder::bigEndianShort (data.data() + at); };
    const auto corrupt = [] (String listing)
    {
        reportExifWarning ("Pointer corruption in IPTC\n");
        return listing;
    };

    const auto mismatch = []
    {
        if (isListing())
            reportExifWarning ("IPTC type signature mismatch\n");

        return String();
    };

    if (data.size() <= shortest)
        return corrupt ({});

    const std::string signature ("Photoshop 3.0\0", 14);

    if (! std::equal (signature.begin(), signature.end(), data.begin() + 2))
        return mismatch();

    size_t at = 2 + signature.size(), end = 0;

    for (;;)
    {
        if (! has (at, resourceHeader + 1) || std::memcmp (data.data() + at, "8BIM", 4) != 0)
            return mismatch();

        const bool found = shortAt (at + 4) == iptcResource;
        at += resourceHeader;
        at += ((size_t) data[at] + 2) & ~(size_t) 1; // a name with its length, padded to an even size

        if (! has (at, 4))
            return corrupt ({});

        const size_t length = ByteOrder::bigEndianInt (data.data() + at);
        at += 4;

        if (! has (at, length))
            return corrupt ({});

        end = at + length;

        if (found)
            break;

        at = end + (length & 1);
    }

    String listing ("======= IPTC data: =======\n");

    while (at + 5 <= end)
    {
        const int record = data[at + 1], dataset = data[at + 2];
        const auto length = shortAt (at + 3);

        if (data[at] != datasetMarker || (record != 1 && record != 2))
            return listing;

        at += 5;

        if (at + length > end)
            return corrupt (listing);

        if (dataset == 0)
            listing << "Record vers.  : " << (length >= 2 ? (int) shortAt (at) : 0) << "\n";
        else if (iptcLabels.count (dataset) != 0)
            listing << String (find (iptcLabels, dataset)).paddedRight (' ', 14) << ": "
                    << String::fromUTF8 (reinterpret_cast<const char*> (data.data() + at), (int) length) << "\n";
        else if (isListing())
            listing << "Unrecognised IPTC tag: " << dataset << "\n";

        at += length;
    }

    return listing;
}

void printJpegInfo (const JpegFile& jpeg, bool withFileLines)
{
    std::fputs (describeJpeg (jpeg, withFileLines).toRawUTF8(), stdout);
}

void printJpegInfoConcise (const JpegFile& jpeg) { std::fputs (describeJpegConcisely (jpeg).toRawUTF8(), stdout); }

void printIptcSection (const JpegSection& section) { std::fputs (describeIptcSection (section).toRawUTF8(), stdout); }
