#pragma once

#include "framework/image/SxImageRgbaBytes.h"

/** What a picture file holds beside its pixels. */
struct PictureInfo
{
    double dpiX = 72.0, dpiY = 72.0;

    /** Markers and flags of the file it came from, for the encoders. */
    NamedValueSet properties;
};

// Any thread. Inside the program every picture is sRGB.

/** Reads a picture file, upright and in sRGB. Null when it is none that can be read. */
SxRef<SxImageRgbaBytes> readPictureFile (const File&, PictureInfo&);

/** Writes PNG, JPEG or TIFF by the name's extension, PNG without one; false for any other. A failure leaves an old file
   as it was. */
bool writePictureFile (const SxImageRgbaBytes&, const PictureInfo&, const File&);
