#pragma once

#include "dormant/effects/Rasters.h"

template <class Pixel>
SxRef<SxImageRgbaBytes> drawPicture (int width, int height, Pixel&& pixelFor)
{
    auto picture = makeRef<SxImageRgbaBytes> (width, height);
    forEachPositionInOrder (areaOf (nullptr, *picture),
                            [&] (int x, int y) { pixelAt (*picture, x, y) = pixelFor (x, y); });
    return picture;
}

inline SxRef<SxImageRgbaBytes> plainPicture (int width, int height, SxRgbaPixel colour)
{
    auto picture = makeRef<SxImageRgbaBytes> (width, height);
    picture->fill (colour);
    return picture;
}

/** 255 inside the box. */
inline SxRef<SxImageAlphaByte> boxMask (int width, int height, juce::Rectangle<int> box)
{
    return drawMask (width, height, [box] (int x, int y) { return box.contains (x, y) ? 255 : 0; });
}

inline Levels channelOf (const SxImageRgbaBytes& picture, uint8 SxRgbaPixel::*channel)
{
    Levels levels;
    pixelsOf (picture).inOrder ([&] (SxRgbaPixel pixel) { levels.push_back (pixel.*channel); });
    return levels;
}

inline Levels redsOf (const SxImageRgbaBytes& picture) { return channelOf (picture, &SxRgbaPixel::red); }
inline Levels alphasOf (const SxImageRgbaBytes& picture) { return channelOf (picture, &SxRgbaPixel::alpha); }
