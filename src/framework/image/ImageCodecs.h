#pragma once

#include "framework/core/toolkit.h"

// The decoders behind decodeImage. Each gets a whole file and returns a null image when that is damaged or cut short.

Image decodePng (const uint8* data, size_t size);
Image decodeJpeg (const uint8* data, size_t size);
Image decodeGif (const uint8* data, size_t size);
Image decodeRawImage (const uint8* data, size_t size);

/** Sets "resX" and "resY" from a resolution as TIFF and EXIF give it: in units of 1 nothing known, 2 an inch, 3 a
    centimetre. */
void setResolution (NamedValueSet& properties, float x, float y, int unit);

/** Whether a file of that many bytes can hold a picture of the size it declares, and the program can hold it too.
    Asked before any memory is taken.
    @param mostPixelsPerByte  what the format's compression can reach at best */
bool isPlausibleSize (uint64 width, uint64 height, size_t fileSize, uint64 mostPixelsPerByte);
