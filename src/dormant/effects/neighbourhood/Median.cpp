#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/MedianFilter.h"
#include "framework/image/RasterTools.h"

namespace
{
void colourMedian (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius,
                   const SxImageRgbaBytes& alphaSource)
{
    if (! (radius > 0) || 3 * radius > (float) jmin (dest.width, dest.height))
        return dest.copyPixelsFrom (source);

    SxImageRgbaBytes medians (source.width, source.height);
    medianFilterRgba (source, medians, toInt (std::round (radius)));
    pixelsOf (dest, medians, alphaSource)
        .forEach ([] (SxRgbaPixel& out, SxRgbaPixel median, SxRgbaPixel kept)
                  { out = withAlpha (median, kept.alpha); });
}
}

void SxImageAlphaByte::medianFilterThreaded (int radius) { medianFilterAlpha (*this, *this, radius); }

void SxImageRgbaBytes::medianFilterThreaded (int radius) { medianFilterRgba (*this, *this, radius); }

void SxImageRgbaBytes::medianFilterHistogramInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius)
{
    colourMedian (source, dest, radius, source);
}

void SxImageRgbaBytes::medianFilterKeepAlphaInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius)
{
    colourMedian (source, dest, radius, dest);
}
