#include "dormant/effects/support/PixelLoops.h"
#include "framework/core/RectangleFitting.h"
#include "framework/image/MedianFilter.h"

namespace
{
uint8 sobelMagnitude (int nw, int n, int ne, int w, int e, int sw, int s, int se)
{
    return toByte (std::abs ((nw + 2 * w + sw) - (ne + 2 * e + se)) + std::abs ((sw + 2 * s + se) - (nw + 2 * n + ne)));
}

/** Calls write (dest pixel, the eight neighbours row by row); on the border they are all 0. */
template <class Raster, class Write>
void forEachRing (const Raster& source, Raster& dest, Write write)
{
    const Unchanged input (source, dest);

    forEachPosition (areaOf (nullptr, source, dest),
                     [&] (int x, int y)
                     {
                         const bool isInner = x > 0 && y > 0 && x < source.width - 1 && y < source.height - 1;
                         const auto at = [&] (int dx, int dy) {
                             return isInner ? pixelAt (*input, x + dx, y + dy)
                                            : std::decay_t<decltype (*dest.pixels)>();
                         };
                         write (pixelAt (dest, x, y), at (-1, -1), at (0, -1), at (1, -1), at (-1, 0), at (1, 0),
                                at (-1, 1), at (0, 1), at (1, 1));
                     });
}

void amplifiedEdges (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float gain)
{
    source.sobelEdgesInto (dest);
    applyTable (makeByteTable ([gain] (int value) { return (float) value * (5 * gain); }), dest, dest);
}

void drawStretched (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int mode)
{
    dest.drawFrom (source, wholeRect (source.width, source.height), wholeRect (dest.width, dest.height), mode);
}

/** A mask resampled to fit a square. */
struct WorkingCopy
{
    WorkingCopy (const SxImageAlphaByte& source, float workingSize)
    {
        const int side = jlimit (1, 16384, toInt (workingSize));
        auto fitted = wholeRect (source.width, source.height);
        aspectFitRectangle (fitted, wholeRect (side, side));

        const float factor = std::trunc (fitted.right - fitted.left + 1) / (float) jmax (1, source.width);
        const auto scaled = [=] (int size) { return jlimit (1, jmax (side, size), toInt ((float) size * factor)); };
        mask = makeRef<SxImageAlphaByte> (scaled (source.width), scaled (source.height));
        drawStretched (source, *mask, 4);
        scale = (float) jmax (mask->width, mask->height) / (0.93f * (float) side);
    }

    SxRef<SxImageAlphaByte> mask;
    float scale; // for radii
};
}

void SxImageAlphaByte::sobelEdgesInto (SxImageAlphaByte& dest) const
{
    forEachRing (*this, dest, [] (uint8& out, auto... ring) { out = sobelMagnitude (ring...); });
}

void SxImageRgbaBytes::sobelEdgesInto (SxImageRgbaBytes& dest) const
{
    forEachRing (*this, dest,
                 [] (SxRgbaPixel& out, auto... ring)
                 { out = withAlpha (mapColours (sobelMagnitude, ring...), out.alpha); });
}

void SxImageAlphaByte::buildEdgeMask (SxImageAlphaByte& dest, float gain, float detail, float band, bool keepPolarity,
                                      float scale)
{
    const auto darkParts = band > 0 ? createCopy (this) : nullptr;
    medianFilterAlpha (*this, *this, toInt ((9 * detail + 3) * scale));

    if (! keepPolarity)
        invert();

    amplifiedEdges (*this, dest, gain);
    dest.adjustBrightnessContrast (dest, 0, jmin (0.1f * gain + 0.85f, 1.0f));
    smoothBoxBlurInto (dest, dest, 1.75f * scale);

    if (darkParts != nullptr)
    {
        darkParts->thresholdBand (0, toInt (27 * band), 255);
        darkParts->gaussianBlur (1.75f * scale);
        pixelsOf (dest, *darkParts)
            .forEach ([] (uint8& edge, uint8 dark) { edge = (uint8) (edge + (255 - edge) * dark / 255); });
    }
}

void SxImageAlphaByte::buildEdgeMaskAtSize (float gain, float detail, float workingSize)
{
    const WorkingCopy working (*this, workingSize);
    working.mask->buildEdgeMask (*working.mask, gain, 1 - 0.85f * detail, 0, true, working.scale);
    drawStretched (*working.mask, *this, 4);
}

void SxImageAlphaByte::scaledEdgeMaskInto (SxImageAlphaByte& dest, float gain, float workingSize) const
{
    const WorkingCopy working (*this, workingSize);
    amplifiedEdges (*working.mask, *working.mask, gain);
    fractionalBoxBlurInto (*working.mask, *working.mask, working.scale * 1.5f);
    drawStretched (*working.mask, dest, 1);
}

void SxImageAlphaByte::differenceOfGaussiansInto (const SxImageAlphaByte& source, SxImageAlphaByte& dest, float radius)
{
    const auto narrow = createCopy (&source), wide = createCopy (&source);
    narrow->gaussianBlur (jlimit (1, 20, toInt (radius)));
    wide->gaussianBlur (jlimit (1, 20, toInt (radius + 2)));
    uint8 largest = 1;

    pixelsOf (*narrow, *wide)
        .inOrder (
            [&largest] (uint8& value, uint8 around)
            {
                value = toByte (value - around);
                largest = jmax (largest, value);
            });

    applyTable (makeByteTable ([&] (int value) { return (double) value * (255.0f / largest); }), *narrow, dest);
}
