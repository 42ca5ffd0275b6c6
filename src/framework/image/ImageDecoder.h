#pragma once

#include "framework/image/SxImageRgbaBytes.h"

/** Reads a picture that comes from outside: PNG, JPEG, GIF or the raw format. Every such picture goes through here,
   since the toolkit's own decoders do not survive damaged files and know nothing of colour profiles: what comes out is
   sRGB and upright. The properties tell the file's resolution, transparency and markers.

    @returns null for anything that is no picture, is damaged or declares an absurd size */
SxRef<SxImageRgbaBytes> decodePicture (InputStream&, NamedValueSet& properties);

/** The same as an image of the toolkit, which carries the properties. */
Image decodeImage (InputStream&);
Image decodeImage (const File&);

/** Whether a file begins as those of the formats above do, whatever its name says. Eight bytes are enough. */
bool isKnownPictureFormat (const MemoryBlock& start);

/** To be said of others: browsers and phones save WebP and HEIC pictures under the name .jpg. */
constexpr auto otherPictureFormat = "Whatever its name, this is no PNG, JPEG or GIF picture. Save it as JPEG first.";
