#pragma once

#include "framework/image/ExifReader.h"

/** One marker section: the marker, and the data with the two length bytes in front. */
struct JpegSection
{
    // Types that are no markers of the file.
    static constexpr int xmp = 0x10e1, imageData = 0x123;

    int type = 0;
    std::vector<uint8> data;
};

/** What readJpegFile shall keep; the values can be added. */
enum JpegReadMode
{
    readJpegMetadata = 1,
    readJpegImage = 2,
    acceptNoJpeg = 5 // the metadata, and a file that is no JPEG is no error
};

/** The sections of a JPEG file and what they say about the photograph. Threads use one each. */
class JpegFile
{
public:
    /** Empties the table of sections; the metadata stay. */
    void resetJpegSections();

    /** Reads the sections, up to the image data unless these are asked for, and adds to the metadata what the file
       says.
        @returns false when it cannot be opened, or is no JPEG and has to be one */
    bool readJpegFile (const String& path, int mode = acceptNoJpeg);

    /** The same of data that may be no JPEG. */
    bool readJpegSections (InputStream&, int mode = acceptNoJpeg);

    /** Adds what an EXIF section says to the metadata. */
    void readExif (JpegSection&);

    JpegMetadata metadata;
    std::vector<JpegSection> sections;
    bool holdsImageData = false;

    // Left by the last EXIF section: its byte order and where its orientations stand.
    bool exifIsBigEndian = false;
    std::vector<ExifReader::OrientationPlace> orientationPlaces;

private:
    void handleSection (JpegSection, int mode, bool& commentTaken);
    void readFrame (const JpegSection&);
    void readJfif (const JpegSection&);
    void readComment (const JpegSection&);
    void estimateJpegQuality (const JpegSection&);
};

/** The one of the message thread. */
JpegFile& getJpegFile();
