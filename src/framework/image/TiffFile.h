#pragma once

#include "framework/image/SxImageRgbaBytes.h"

/** Reads the first picture of a TIFF file, upright, and its resolution; null when that is not possible. */
SxRef<SxImageRgbaBytes> readTiffFile (const File&, NamedValueSet& properties);
