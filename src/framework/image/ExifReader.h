#pragma once

#include "framework/image/JpegMetadata.h"

/** The EXIF part of a JPEG section: bytes behind the byte-order mark, from which every offset counts. Nothing can be
   read beyond its end. */
class ExifData
{
public:
    static constexpr size_t base = 8;

    /** @param section  the section with its two length bytes in front */
    explicit ExifData (std::vector<uint8>& section)
        : bytes (section)
    {
    }

    size_t size() const { return bytes.size() > base ? bytes.size() - base : 0; }
    bool has (size_t offset, size_t count) const { return offset <= size() && count <= size() - offset; }
    uint8* at (size_t offset) { return bytes.data() + base + offset; }
    const uint8* at (size_t offset) const { return bytes.data() + base + offset; }

    // 0 where there is nothing to read.
    int readShort (size_t offset) const;
    uint32 readInt (size_t offset) const;

    bool isBigEndian = false;

private:
    std::vector<uint8>& bytes;
};

/** Bytes that one value of an EXIF number format takes; 0 for unknown formats. */
size_t getExifFormatSize (int format);

/** A value in any number format; 0 for texts and for what lies beyond the data. */
double exifValueAsDouble (const ExifData&, size_t offset, int format);

/** Puts a whole number in the place of a value of that format. False when the format holds none. */
bool writeExifInteger (uint8* dest, uint32 value, int format, bool isBigEndian);

/** Writes a warning about damaged data to the standard error stream, with up to two numbers in its text. */
void reportExifWarning (const char* message, int first = 0, int second = 0);

/** For callers that expect damaged data. */
extern std::atomic<bool> exifWarningsSuppressed;

/** Reads the EXIF section of a photograph into its metadata; one reader for each section. */
class ExifReader
{
public:
    explicit ExifReader (JpegMetadata& m)
        : metadata (m)
    {
    }

    /** Changes the section only by taking the blanks off the end of a user comment. */
    void parseExifSection (std::vector<uint8>& section);

    /** Where an orientation stands in the EXIF data, and its number format. */
    struct OrientationPlace
    {
        size_t offset;
        int format;
    };

    bool isBigEndian = false;
    std::vector<OrientationPlace> orientationPlaces; // at most two

private:
    struct Entry;
    struct EntryWarnings;

    bool readEntry (const ExifData&, size_t offset, const EntryWarnings&, Entry&);
    void walkExifDirectory (ExifData&, size_t start, int level);
    void walkLinkedDirectory (ExifData&, size_t target, int level);
    void applyTag (ExifData&, const Entry&, int level);
    void readDate (const ExifData&, const Entry&);
    void readUserComment (ExifData&, const Entry&);
    void readOrientation (const ExifData&, const Entry&);
    void readGpsDirectory (const ExifData&, size_t start);
    void readMakerNote (ExifData&, const Entry&);

    JpegMetadata& metadata;
    std::set<size_t> visitedDirectories;
    double largestDimension = 0, focalPlaneXResolution = 0, focalPlaneUnitMM = 0;
    uint32 thumbnailOffset = 0, thumbnailSize = 0; // of the directory being walked
};
