#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// Reducing pictures to 1 to 256 colours. Pixels keep their alpha, and palettes come back opaque.

/** Remaps the picture to a palette of its own. The mask may be null; it gets the index of each pixel. */
std::vector<SxRgbaPixel> extractPalette (SxImageRgbaBytes& picture, int maxColours, bool dither,
                                         SxImageAlphaByte* indexMask);

/** The same with the palette of another picture. */
std::vector<SxRgbaPixel> extractPaletteFrom (SxImageRgbaBytes& picture, int maxColours, bool dither,
                                             const SxImageRgbaBytes& paletteSource);

// The palettes of these two are on the quantiser's own curve, which is darker: its 128 is a picture's 144.

/** Sorted, the darkest comes first. The speed is that of QuantOptions. */
std::vector<SxRgbaPixel> extractPaletteColours (const SxImageRgbaBytes& picture, int maxColours, bool sortByBrightness,
                                                int speed);
void remapToPalette (SxImageRgbaBytes& picture, const std::vector<SxRgbaPixel>& palette, bool dither);

void quantiseMaskLevels (SxImageAlphaByte& mask, int maxLevels, bool dither);
