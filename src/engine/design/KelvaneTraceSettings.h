#pragma once

#include "framework/core/toolkit.h"

/** How a picture is traced into outlines, as the user chose it. */
struct KelvaneTraceSettings
{
    enum Mode
    {
        colour,
        greyscale,
        blackAndWhite
    };

    int mode = colour;
    int colors = 5;      // or tones, 2 to 12
    int threshold = 128; // luminance, black and white only, 0 to 255
    int detail = 1024;   // longest side of the traced raster, 256 to 1600
    int speckles = 8;    // square pixels below which specks are dropped, 0 to 2000

    // Percent
    int smoothing = 100; // to 133
    int simplification = 20;
    int regionSimplification = 50;

    bool removeLightest = false; // a light background
    bool invert = false;         // black and white: trace the light areas
    bool shapeCleanup = false;

    void saveToPropertySet (PropertySet&) const;

    /** Missing values become the defaults, others are brought into their range. */
    void loadFromPropertySet (const PropertySet&);
};
