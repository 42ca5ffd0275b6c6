#pragma once

#include "catalogue/FilterCatalogue.h"

#include "dormant/effects/support/PixelLoops.h"

#include <gtest/gtest.h>

// Small rasters to and from plain lists, so that tests can write their values down.

using Levels = std::vector<int>;

inline void PrintTo (const SxRgbaPixel& p, std::ostream* out)
{
    *out << "(" << +p.alpha << ", " << +p.red << ", " << +p.green << ", " << +p.blue << ")";
}

inline SxRgbaPixel opaque (int red, int green, int blue) { return { 255, (uint8) red, (uint8) green, (uint8) blue }; }
inline SxRgbaPixel opaque (int grey) { return opaque (grey, grey, grey); }

/** One row, unless a width is given. */
inline SxRef<SxImageAlphaByte> maskOf (const Levels& levels, int width = 0)
{
    width = width > 0 ? width : (int) levels.size();
    auto mask = makeRef<SxImageAlphaByte> (width, (int) levels.size() / width);
    std::copy (levels.begin(), levels.end(), mask->pixels);
    return mask;
}

template <class Value>
SxRef<SxImageAlphaByte> drawMask (int width, int height, Value&& valueAt)
{
    auto mask = makeRef<SxImageAlphaByte> (width, height);
    forEachPositionInOrder (areaOf (nullptr, *mask),
                            [&] (int x, int y) { pixelAt (*mask, x, y) = (uint8) valueAt (x, y); });
    return mask;
}

inline SxRef<SxImageRgbaBytes> rowOf (const std::vector<SxRgbaPixel>& pixels)
{
    auto image = makeRef<SxImageRgbaBytes> ((int) pixels.size(), 1);
    std::copy (pixels.begin(), pixels.end(), image->pixels);
    return image;
}

inline SxRef<SxImageRgbaBytes> greysOf (const SxImageAlphaByte& mask)
{
    auto image = makeRef<SxImageRgbaBytes> (mask.width, mask.height);
    image->copyFromAlpha (mask);
    return image;
}

inline SxRef<SxImageRgbaBytes> noisePicture (int width, int height)
{
    auto image = makeRef<SxImageRgbaBytes> (width, height);
    std::generate_n (image->pixels, image->getNumPixels(),
                     [random = Random (5)]() mutable { return SxRgbaPixel ((uint32) random.nextInt()); });
    return image;
}

inline SxRef<SxImageAlphaByte> greyScene (int width, int height)
{
    return makeRef<SxImageAlphaByte> (*makeScene (width, height));
}

template <class Raster>
Levels levelsOf (const Raster& raster)
{
    return { raster.pixels, raster.pixels + raster.getNumPixels() };
}

inline std::vector<SxRgbaPixel> pixelsIn (const SxImageRgbaBytes& image)
{
    return { image.pixels, image.pixels + image.getNumPixels() };
}

/** What a filter that works in place makes of these levels, or of these pixels. */
template <class Filter>
Levels filtered (const Levels& levels, Filter&& filter)
{
    const auto mask = maskOf (levels);
    filter (*mask);
    return levelsOf (*mask);
}

template <class Filter>
std::vector<SxRgbaPixel> coloured (const std::vector<SxRgbaPixel>& pixels, Filter&& filter)
{
    const auto image = rowOf (pixels);
    filter (*image);
    return pixelsIn (*image);
}

/** Over all bytes. */
template <class Raster>
int largestGap (const Raster& a, const Raster& b)
{
    int largest = 0;

    for (size_t i = 0; i < a.getNumPixels() * sizeof (*a.pixels); ++i)
        largest = jmax (largest, std::abs (((const uint8*) a.pixels)[i] - ((const uint8*) b.pixels)[i]));

    return largest;
}

inline int largestGap (SxRgbaPixel a, SxRgbaPixel b) { return largestGap (*rowOf ({ a }), *rowOf ({ b })); }
