#pragma once

#include "image/SxImageRgbaBytes.h"

/** Reads the first picture of a TIFF file; null when that is not possible. */
SxRef<SxImageRgbaBytes> readTiffFile (const File&);
