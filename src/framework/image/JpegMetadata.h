#pragma once

#include "framework/core/toolkit.h"

/** What a JPEG file says about its photograph. Numbers that the file does not give are 0, texts empty; texts hold the
    file's own 8-bit characters. */
struct JpegMetadata
{
    std::string fileName;
    Time fileDateTime;

    bool jfifPresent = false;
    int jfifUnits = 0; // 0 aspect ratio, 1 dots per inch, 2 dots per centimetre
    int jfifXDensity = 0;
    int jfifYDensity = 0;
    uint32 fileSize = 0;

    std::string cameraMake, cameraModel;
    std::string dateTime; // "2009:12:25 10:30:05"
    uint32 height = 0, width = 0;
    int orientation = 0; // 6: turn it clockwise to see it upright, 3: half way round, 8: counter-clockwise
    bool isColor = false;
    int process = 0; // the marker of the frame

    int flashUsed = 0;
    float focalLength = 0;  // mm
    float exposureTime = 0; // s
    float apertureFNumber = 0;
    float distance = 0; // m; -1 is infinity
    float ccdWidth = 0; // mm
    float exposureBias = 0;
    float digitalZoomRatio = 0;
    int focalLength35mmEquiv = 0;
    int whiteBalance = 0;
    int meteringMode = 0;
    int exposureProgram = 0;
    int exposureMode = 0;
    int isoEquivalent = 0;
    int lightSource = 0;
    int distanceRange = 0;

    float xResolution = 0, yResolution = 0;
    int resolutionUnit = 0; // 2 inch, 3 centimetre

    std::string comments;
    int commentWidthChars = 0; // above 0: the comment holds that many 16-bit characters

    // Places in the EXIF data, counted from their byte-order mark.
    uint32 thumbnailOffset = 0, thumbnailSize = 0;
    uint32 largestExifOffset = 0;
    bool thumbnailAtEnd = false;
    int thumbnailSizeOffset = 0;
    std::vector<int> dateTimeOffsets;

    bool gpsInfoPresent = false;
    std::string gpsLatitude, gpsLongitude, gpsAltitude;
    int qualityGuess = 0;
};
