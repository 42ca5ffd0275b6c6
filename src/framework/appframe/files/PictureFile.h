#pragma once

#include "framework/image/SxImageRgbaBytes.h"

/** What a picture file holds beside its pixels. */
struct PictureInfo
{
    double dpiX = 72.0, dpiY = 72.0;

    /** Markers and flags of the file it came from, for the encoders. */
    NamedValueSet properties;

    /** The file's own RGB profile; empty for sRGB. */
    MemoryBlock colourProfile;
};

// Any thread. Inside the program every picture is sRGB.

/** Reads a picture file, upright and in sRGB. Null when it is none that can be read. */
SxRef<SxImageRgbaBytes> readPictureFile (const File&, PictureInfo&);

/** Writes PNG, JPEG or TIFF by the name's extension. A failure leaves an old file as it was. */
bool writePictureFile (const SxImageRgbaBytes&, const PictureInfo&, const File&);

/** Joins the colour profile that JPEG markers carry in pieces; empty when a piece is missing. */
MemoryBlock profileFromMarkers (const NamedValueSet& properties);

/** Converts from the profile to sRGB or back, alpha untouched. False, and no change, when it is no usable RGB profile.
 */
bool convertColours (SxImageRgbaBytes&, const MemoryBlock& profile, bool toSrgb);
