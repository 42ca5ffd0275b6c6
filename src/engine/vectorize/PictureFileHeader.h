#pragma once

#include "framework/core/toolkit.h"

/** What a PNG, JPEG or GIF file says before its pixels come. */
struct PictureFileHeader
{
    int64 numPixels = 0; // 0 when the file does not tell
    int orientation = 0; // as in JpegMetadata
};

PictureFileHeader readPictureFileHeader (const File&);
