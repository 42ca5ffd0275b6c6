#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** The shape in which a screen's dots grow. */
struct HalftoneSpot
{
    const char* name;
    double (*valueAt) (double x, double y); // within the cell, both from -1 to 1; low values light up first
    bool ranked;                            // only the order of the values counts
};

extern const std::array<HalftoneSpot, 5> halftoneSpotTable;

/** The thresholds of one square cell, row by row. */
std::vector<uint8> buildSpotCell (int spotIndex, int side);

/** Renders each colour as a turned screen of dots.
    @param mode  0: one screen at the given angle; 3: one at 45 degrees; others: 15, 75 and 0 degrees for the three */
void applyHalftone (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float dotSize, int supersampling, int mode,
                    int spotIndex, int angleDegrees);

/** Each colour becomes 255 where it is above the mask's byte, else 0. The mask's border goes on outside. */
void thresholdDither (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, const SxImageAlphaByte& thresholds);
