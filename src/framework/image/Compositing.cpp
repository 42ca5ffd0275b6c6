#include "framework/image/Compositing.h"

#include "framework/image/PixelArea.h"
#include "framework/image/VectorCode.h"

namespace
{
/** a * b / 255, rounded, for values up to 255. */
int multiplyBytes (int a, int b)
{
    const int t = a * b + 128;
    return (t + (t >> 8)) >> 8;
}

/** The integer rule: a colour laid over a pixel with an alpha of its own. No branches, for the same reason. */
inline uint32 laidOver (uint32 dest, int alpha, uint32 colour)
{
    const auto channel = [] (uint32 word, int shift) { return (float) (int) ((word >> shift) & 255); };
    const auto weight = (float) alpha;

    const int t = (int) ((255.0f - weight) * channel (dest, 0)) + 128;
    const int rest = (t + (t >> 8)) >> 8;
    const int sum = alpha + rest;
    const float restWeight = (float) rest, inverse = 1.0f / (float) (sum + (sum == 0));

    const auto mix = [&] (int shift)
    {
        const float value = weight * channel (colour, shift) + restWeight * channel (dest, shift);
        return (uint32) (int) (value * inverse) << shift;
    };
    const uint32 mixed = (uint32) sum | mix (8) | mix (16) | mix (24);
    const uint32 isNone = 0u - (uint32) (alpha == 0), isFull = 0u - (uint32) (alpha == 255);
    return (dest & isNone) | ((colour | 255u) & isFull) | (mixed & ~(isNone | isFull));
}

inline void layOver (SxRgbaPixel& dest, int alpha, const SxRgbaPixel& colour)
{
    storeWord (dest, laidOver (loadWord (dest), alpha, loadWord (colour)));
}

/** The rule in double precision, for weights that come out of a mask. */
void layOverPrecisely (SxRgbaPixel& dest, int weight, SxRgbaPixel colour)
{
    if (weight <= 0)
        return;

    const double alpha = (255 - dest.alpha) * weight / 255.0 + dest.alpha;
    const double rest = alpha - weight, inverse = 1 / alpha;
    const auto mix = [=] (int source, int old) { return (uint8) ((source * weight + old * rest) * inverse + 0.5); };

    dest = { (uint8) alpha, mix (colour.red, dest.red), mix (colour.green, dest.green), mix (colour.blue, dest.blue) };
}

/** The rectangle, or everything, as far as it lies inside all rasters. */
template <class... Rasters>
PixelArea commonArea (const SxRect* rect, const SxImageRgbaBytes& dest, const Rasters&... others)
{
    return PixelArea::of (rect, std::min ({ dest.width, others.width... }),
                          std::min ({ dest.height, others.height... }));
}

template <class Lay, class... Others>
void layRow (SxRgbaPixel* dest, int count, Lay lay, const Others*... others)
{
    runAsVectorCode (
        [=]
        {
            for (int i = 0; i < count; ++i)
                lay (dest[i], others[i]...);
        });
}

/** Calls lay (dest pixel, pixels of the other rasters at the same place ...). */
template <class Lay, class... Rasters>
void layOverArea (SxImageRgbaBytes& dest, const SxRect* rect, Lay&& lay, const Rasters&... others)
{
    const auto area = commonArea (rect, dest, others...);

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y) {
                    layRow (dest.getRowPointer (y) + area.left, area.getWidth(), lay,
                            (others.getRowPointer (y) + area.left)...);
                });
}

int throughMask (SxRgbaPixel colour, int mask) { return (uint8) ((float) colour.alpha / 255.0f * (float) mask); }
}

void blendPixelOver (SxRgbaPixel& dest, SxRgbaPixel source) { layOver (dest, source.alpha, source); }

void compositeOver (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* rect)
{
    layOverArea (
        dest, rect,
        [] (SxRgbaPixel& pixel, const SxRgbaPixel& over)
        {
            const auto colour = loadWord (over);
            storeWord (pixel, laidOver (loadWord (pixel), (int) (colour & 255), colour));
        },
        source);
}

void compositeOverPremultipliedSource (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* rect)
{
    layOverArea (
        dest, rect,
        [] (SxRgbaPixel& pixel, SxRgbaPixel over)
        {
            if (over.alpha == 0)
                return;

            if (over.alpha == 255)
            {
                pixel = over;
                return;
            }

            const int rest = multiplyBytes (255 - over.alpha, pixel.alpha);
            const float inverse = 1.0f / (float) (over.alpha + rest);
            const auto mix = [=] (int colour, int old)
            { return (uint8) jlimit (0, 255, (int) ((float) (255 * colour + rest * old) * inverse)); };

            pixel = { (uint8) (over.alpha + rest), mix (over.red, pixel.red), mix (over.green, pixel.green),
                      mix (over.blue, pixel.blue) };
        },
        source);
}

void compositeOverWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float opacity,
                               const SxRect* rect)
{
    layOverArea (
        dest, rect,
        [share = (int) (uint8) (int) (opacity * 255.0f)] (SxRgbaPixel& pixel, const SxRgbaPixel& over)
        {
            const auto colour = loadWord (over);
            storeWord (pixel, laidOver (loadWord (pixel), multiplyBytes ((int) (colour & 255), share), colour));
        },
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
    const auto clipped =
        rect != nullptr ? clippedRect (*rect, source.width, source.height) : wholeRect (source.width, source.height);

    layOverArea (
        dest, &clipped,
        [opacity] (SxRgbaPixel& pixel, SxRgbaPixel over, uint8 m)
        { layOverPrecisely (pixel, (int) ((float) m * opacity * (float) over.alpha / 255.0f), over); },
        source, mask);
}

void fillColourThroughMask (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask,
                            const SxRect* rect)
{
    layOverArea (
        dest, rect, [colour] (SxRgbaPixel& pixel, uint8 m) { layOver (pixel, throughMask (colour, m), colour); }, mask);
}

void fillColourThroughMaskAt (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask, int dx, int dy,
                              const SxRect* rect)
{
    const auto area = rect != nullptr ? PixelArea::of (rect, mask.width, mask.height)
                                      : PixelArea::whole (dest.width, dest.height).within (mask.width, mask.height);

    for (int y = area.top; y <= area.bottom; ++y)
        for (int x = area.left; x <= area.right; ++x)
            if (dest.contains (x + dx, y + dy))
                layOver (dest.getRowPointer (y + dy)[x + dx], throughMask (colour, mask.getRowPointer (y)[x]), colour);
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
