#pragma once

#include "framework/image/SxImageRgbaBytes.h"

// Writing pictures. The properties "resX" and "resY" become the file's dots per inch (72 without them); a JPEG also
// gets back the markers that decodePicture kept, and its colours are converted to the profile among them. All return
// false when anything could not be written.

bool encodePng (const Image&, OutputStream&);

/** The same without the detour over pixels that are multiplied by their alpha, which costs faint ones their colour. */
bool encodePng (const SxImageRgbaBytes&, const NamedValueSet& properties, OutputStream&);

/** @param quality  0 to 1; below 0 the default of 0.85 */
bool encodeJpeg (const Image&, OutputStream&, float quality = -1.0f);

/** The program's own uncompressed format, which only the same program reads back. */
bool encodeRawImage (const Image&, OutputStream&);
