#pragma once

#include "framework/core/toolkit.h"

/** What a PNG, GIF or JPEG file says of its size before its pixels come. */
struct PictureHeader
{
    bool hasSize = false;      // false for damaged headers and other formats
    int width = 0, height = 0; // for a GIF those of its first picture
    int64 screenPixels = 0;    // of the screen around the pictures of a GIF

    /** The most that a reader of the file may have to make room for. */
    int64 getNumPixels() const { return jmax (screenPixels, (int64) width * height); }
};

PictureHeader readPictureHeader (const MemoryBlock&);

/** The size alone; false when the header gives none. */
bool readImageHeaderSize (const MemoryBlock&, int& width, int& height);
