#pragma once

#include "framework/image/SxImageRgbaBytes.h"

/** Changes hue, lightness and saturation: of all colours by the settings at index 0, and of reds, yellows, greens,
   cyans, blues and magentas by those at 1 to 6 as well. */
struct HslRangeAdjustment
{
    static constexpr int numRanges = 6;

    /** All settings to 0; the tables stay. */
    void reset();
    void buildTables();

    /** By the tables as they were built last. */
    SxRgbaPixel adjusted (SxRgbaPixel pixel) const;

    /** Builds the tables first. */
    void apply (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest);

    std::array<double, numRanges + 1> hue {};                      // degrees
    std::array<double, numRanges + 1> lightness {}, saturation {}; // -100 to 100
    double overlap = 0;                                            // of neighbouring ranges, in percent

    using Tables = std::array<std::array<int, 256>, numRanges>;
    Tables hueTable {}, lightnessTable {}, saturationTable {};
};

// An amount of -1 gives grey, 1 doubles the saturation. For single pixels each thread keeps the tables of its last
// amount.
void adjustSaturation (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float amount);
void adjustPixelSaturation (SxRgbaPixel& pixel, float amount);
