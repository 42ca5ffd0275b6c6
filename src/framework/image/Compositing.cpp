#include "framework/image/Compositing.h"

#include "framework/image/PixelArea.h"
#include "framework/image/VectorCode.h"

namespace
{
inline void layOver (SxRgbaPixel& dest, int alpha, SxRgbaPixel colour) { dest = laidOver (dest, colour, alpha); }

/** The rule in double precision, for weights that come out of a mask. */
inline void layOverPrecisely (SxRgbaPixel& dest, int weight, SxRgbaPixel colour)
{
    const double alpha = (255 - dest.alpha) * weight / 255.0 + dest.alpha;
    const double rest = alpha - weight, inverse = 1 / jmax (alpha, 1.0);
    const auto mix = [=] (int source, int old)
    { return (uint8) (int) ((source * weight + old * rest) * inverse + 0.5); };

    dest = choose (weight <= 0, dest,
                   { (uint8) (int) alpha, mix (colour.red, dest.red), mix (colour.green, dest.green),
                     mix (colour.blue, dest.blue) });
}

/** The rectangle, or everything, as far as it lies inside all rasters. */
template <class... Rasters>
PixelArea commonArea (const SxRect* rect, const SxImageRgbaBytes& dest, const Rasters&... others)
{
    return PixelArea::of (rect, std::min ({ dest.width, others.width... }),
                          std::min ({ dest.height, others.height... }));
}

/** Calls lay (dest pixel, pixels of the other rasters at the same place ...). */
template <class Lay, class... Rasters>
void layOverArea (SxImageRgbaBytes& dest, const SxRect* rect, Lay&& lay, const Rasters&... others)
{
    const auto area = commonArea (rect, dest, others...);

    if (area.isEmpty())
        return;

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y) {
                    blendRows (lay, area.getWidth(), dest.getRowPointer (y) + area.left,
                               (others.getRowPointer (y) + area.left)...);
                });
}

int throughMask (SxRgbaPixel colour, int mask) { return (uint8) ((float) colour.alpha / 255.0f * (float) mask); }

auto fillingWith (SxRgbaPixel colour)
{
    return [colour] (SxRgbaPixel& pixel, uint8 m) { layOver (pixel, throughMask (colour, m), colour); };
}
}

void blendPixelOver (SxRgbaPixel& dest, SxRgbaPixel source) { layOver (dest, source.alpha, source); }

void compositeOver (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* rect)
{
    layOverArea (
        dest, rect, [] (SxRgbaPixel& pixel, SxRgbaPixel over) { layOver (pixel, over.alpha, over); }, source);
}

void compositeOverPremultipliedSource (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* rect)
{
    layOverArea (
        dest, rect,
        [] (SxRgbaPixel& pixel, SxRgbaPixel over)
        {
            const int rest = multiplyBytes (255 - over.alpha, pixel.alpha), sum = over.alpha + rest;
            const auto mix = [rest, inverse = 1.0f / (float) jmax (sum, 1)] (int colour, int old)
            { return (float) (255 * colour + rest * old) * inverse; };

            pixel = choose (over.alpha == 0, pixel,
                            choose (over.alpha == 255, over, withAlpha (mapColours (mix, over, pixel), sum)));
        },
        source);
}

void compositeOverWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float opacity,
                               const SxRect* rect)
{
    layOverArea (
        dest, rect,
        [share = (int) (uint8) (int) (opacity * 255.0f)] (SxRgbaPixel& pixel, SxRgbaPixel over)
        { layOver (pixel, multiplyBytes (over.alpha, share), over); },
        source);
}

void compositeUnderWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& under, float opacity,
                                const SxRect* rect)
{
    layOverArea (
        dest, rect,
        [opacity] (SxRgbaPixel& pixel, SxRgbaPixel underneath)
        {
            const auto old = std::exchange (pixel, underneath);
            layOver (pixel, (uint8) (int) ((float) old.alpha * opacity), old);
        },
        under);
}

void compositeThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                           const SxRect* rect)
{
    layOverArea (
        dest, rect,
        [] (SxRgbaPixel& pixel, SxRgbaPixel over, uint8 m) { layOverPrecisely (pixel, m * over.alpha / 255, over); },
        source, mask);
}

void compositeThroughInvertedMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                   const SxRect* rect)
{
    layOverArea (
        dest, rect,
        [] (SxRgbaPixel& pixel, SxRgbaPixel over, uint8 m)
        { layOverPrecisely (pixel, (255 - m) * over.alpha / 255, over); },
        source, mask);
}

void compositeThroughMaskWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source,
                                      const SxImageAlphaByte& mask, float opacity, const SxRect* rect)
{
    layOverArea (
        dest, rect != nullptr && rect->isUnset() ? nullptr : rect,
        [opacity] (SxRgbaPixel& pixel, SxRgbaPixel over, uint8 m)
        { layOverPrecisely (pixel, (int) ((float) m * opacity * (float) over.alpha / 255.0f), over); },
        source, mask);
}

void fillColourThroughMask (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask,
                            const SxRect* rect)
{
    layOverArea (dest, rect, fillingWith (colour), mask);
}

void fillColourThroughMaskAt (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask, int dx, int dy,
                              const SxRect* rect)
{
    const auto area = rect != nullptr ? PixelArea::of (rect, mask.width, mask.height)
                                      : PixelArea::whole (dest.width, dest.height).within (mask.width, mask.height);

    const auto moved =
        PixelArea { area.left + dx, area.top + dy, area.right + dx, area.bottom + dy }.within (dest.width, dest.height);

    if (moved.isEmpty())
        return;

    forEachRow (moved.top, moved.bottom, moved.getWidth(),
                [&] (int y)
                {
                    blendRows (fillingWith (colour), moved.getWidth(), dest.getRowPointer (y) + moved.left,
                               mask.getRowPointer (y - dy) + (moved.left - dx));
                });
}

void fillColourThroughInvertedMask (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask)
{
    layOverArea (
        dest, nullptr,
        [colour] (SxRgbaPixel& pixel, uint8 m) { layOver (pixel, throughMask (colour, 255 - m), colour); }, mask);
}

void SxImageRgbaBytes::flattenOntoColour (SxRgbaPixel colour)
{
    layOverArea (*this, nullptr,
                 [colour] (SxRgbaPixel& pixel)
                 {
                     const auto over = std::exchange (pixel, colour);
                     layOver (pixel, over.alpha, over);
                 });
}
