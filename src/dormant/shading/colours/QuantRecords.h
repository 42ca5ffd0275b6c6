#pragma once

#include "dormant/effects/quantiser/QuantColor.h"
#include "dormant/effects/support/SxFloatPlane.h"
#include "framework/image/SxImageRgbaBytes.h"

// What the steps of reducing a picture to a palette hand to one another.

constexpr double pictureGamma = 0.45455;
constexpr double noErrorLimit = 1.0e20;
constexpr int mostPaletteEntries = 256;

// In the quantiser's alphas.
constexpr float clearBelow = 1.0f / 256, translucentBelow = 255.0f / 256;

/** In the byte order that QuantGammaTable wants. */
inline uint32 toQuantPixel (SxRgbaPixel pixel) { return pixel.getPacked() >> 8 | (uint32) pixel.alpha << 24; }

struct QuantOptions
{
    double wantedError = 0;             // mean colour difference that is good enough
    double largestError = noErrorLimit; // and that is not acceptable
    float opaqueLimit = 1;
    int maxColours = mostPaletteEntries;
    int speed = 6; // from 0, the most thorough, to 10
    bool dither = false;
    bool clearEntryLast = false;
    bool fixedPalette = false; // remapping leaves the entries where they are
};

/** A picture as the quantiser reads it. Planes that it does not have are empty. */
struct QuantImage
{
    explicit QuantImage (const SxImageRgbaBytes& picture)
        : pixels (picture.width, picture.height)
    {
        std::transform (picture.pixels, picture.pixels + picture.getNumPixels(), pixels.pixels, toQuantPixel);
    }

    Plane<uint32> pixels;
    double gamma = pictureGamma;
    SxFloatPlane importance, edges; // both 1 in smooth areas and less where there is detail
    SxFloatPlane ditherMap;         // the share of the error that each pixel takes
};

struct QuantRemapResult
{
    Plane<uint8> indices;
    float gamma = (float) pictureGamma;
    std::vector<SxRgbaPixel> palette;
    int translucentCount = 0; // no entry from here on is translucent
};
