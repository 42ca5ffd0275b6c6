#pragma once

#include "framework/image/SxImageRgbaBytes.h"

/** Every pixel value, alpha included, in the order of first appearance. */
std::vector<SxRgbaPixel> collectUniqueColours (const SxImageRgbaBytes& image);

/** The first entry that equals the pixel, or -1. */
int findPaletteColour (const std::vector<SxRgbaPixel>& palette, SxRgbaPixel pixel);

/** The first of the nearest entries, with green counting most; 0 for an empty palette. */
int nearestPaletteIndex (const std::vector<SxRgbaPixel>& palette, SxRgbaPixel pixel);

/** Moves the pixel to the nearest point of the line through the entries, makes it opaque, and returns the entry at
   which that segment ends. With fewer than two entries it stays and the result is 0. */
int nearestOnPaletteRamp (const std::vector<SxRgbaPixel>& palette, SxRgbaPixel& pixel);

/** The first of the nearest hues on the circle; the hue itself when there is none. */
int nearestHue (const std::vector<int>& hues, int degrees);
