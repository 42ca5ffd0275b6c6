#pragma once

#include "framework/core/toolkit.h"

// Writing pictures. The image properties "resX" and "resY" become the file's dots per inch (72 without them); a JPEG
// also gets back the markers that decodeImage kept. All return false when anything could not be written.

bool encodePng (const Image&, OutputStream&);

/** @param quality  0 to 1; below 0 the default of 0.85 */
bool encodeJpeg (const Image&, OutputStream&, float quality = -1.0f);

/** The program's own uncompressed format, which only the same program reads back. */
bool encodeRawImage (const Image&, OutputStream&);
