#pragma once

#include "framework/image/RasterTools.h"

/** A picture as its file holds it. */
struct DecodedPicture
{
    SxRef<SxImageRgbaBytes> pixels; // null when the file is damaged or cut short
    NamedValueSet properties;
    MemoryBlock colourProfile; // of any kind and condition; empty when there is none
    int orientation = 1;       // as turnUpright takes it
};

// The decoders behind decodePicture. Each gets a whole file.

DecodedPicture decodePng (const uint8* data, size_t size);
DecodedPicture decodeJpeg (const uint8* data, size_t size);
DecodedPicture decodeGif (const uint8* data, size_t size);
DecodedPicture decodeRawImage (const uint8* data, size_t size);

/** Brings what a library gives as red, green, blue, alpha into the order of the raster.
    @param multiplied  the colours are multiplied by their alpha */
void takeRgbaPixels (SxImageRgbaBytes&, bool multiplied);

/** One pixel of a toolkit image, with straight alpha. */
inline SxRgbaPixel readStraightPixel (const uint8* bytes, bool hasAlpha)
{
    return divideByAlphaRounded ({ hasAlpha ? bytes[3] : (uint8) 255, bytes[2], bytes[1], bytes[0] });
}

/** Sets "resX" and "resY" from a resolution as TIFF and EXIF give it: in units of 1 nothing known, 2 an inch, 3 a
    centimetre. */
void setResolution (NamedValueSet& properties, float x, float y, int unit);

/** Takes the orientation and the resolution of a photograph.
    @param exif  begins with its byte-order mark */
void readExif (DecodedPicture&, const uint8* exif, size_t size);

/** The picture as the camera was held.
    @param orientation  says what the first row and column are, as in TIFF and EXIF: from 1, an upright picture, to 8 */
SxRef<SxImageRgbaBytes> turnUpright (SxRef<SxImageRgbaBytes>, int orientation);

/** Whether a file of that many bytes can hold a picture of the size it declares, and the program can hold it too.
    Asked before any memory is taken.
    @param mostPixelsPerByte  what the format's compression can reach at best */
bool isPlausibleSize (uint64 width, uint64 height, size_t fileSize, uint64 mostPixelsPerByte);
