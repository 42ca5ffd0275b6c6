#include "image/Compositing.h"

#include "image/PixelArea.h"

namespace
{
/** a * b / 255, rounded, for values up to 255. */
int multiplyBytes (int a, int b)
{
    const int t = a * b + 128;
    return (t + (t >> 8)) >> 8;
}

const std::array<float, 256> reciprocals = []
{
    std::array<float, 256> table {};

    for (int i = 1; i < 256; ++i)
        table[(size_t) i] = (float) (1.0 / i);

    return table;
}();

/** The integer rule: lays a colour over a pixel with an alpha of its own. */
inline void layOver (SxRgbaPixel& dest, int alpha, SxRgbaPixel colour)
{
    if (alpha == 0)
        return;

    if (alpha == 255)
    {
        dest = { 255, colour.red, colour.green, colour.blue };
        return;
    }

    const int rest = multiplyBytes (255 - alpha, dest.alpha);
    const float inverse = reciprocals[(size_t) (alpha + rest)];
    const auto mix = [=] (int source, int old) { return (uint8) ((float) (alpha * source + rest * old) * inverse); };

    dest = { (uint8) (alpha + rest), mix (colour.red, dest.red), mix (colour.green, dest.green),
             mix (colour.blue, dest.blue) };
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

/** Calls lay (dest pixel, x, y) for every pixel of the area. */
template <class Lay>
void forEachPixel (SxImageRgbaBytes& dest, const PixelArea& area, Lay&& lay)
{
    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    auto* row = dest.getRowPointer (y);

                    for (int x = area.left; x <= area.right; ++x)
                        lay (row[x], x, y);
                });
}

/** The rectangle, or everything, as far as it lies inside all rasters. */
template <class... Rasters>
PixelArea commonArea (const SxRect* rect, const SxImageRgbaBytes& dest, const Rasters&... others)
{
    return PixelArea::of (rect, jmin (dest.width, others.width...), jmin (dest.height, others.height...));
}

int throughMask (SxRgbaPixel colour, int mask) { return (uint8) ((float) colour.alpha / 255.0f * (float) mask); }
}

void blendPixelOver (SxRgbaPixel& dest, SxRgbaPixel source) { layOver (dest, source.alpha, source); }

void compositeOver (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* rect)
{
    forEachPixel (dest, commonArea (rect, dest, source),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  {
                      const auto over = source.getRowPointer (y)[x];
                      layOver (pixel, over.alpha, over);
                  });
}

void compositeOverPremultipliedSource (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* rect)
{
    forEachPixel (dest, commonArea (rect, dest, source),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  {
                      const auto over = source.getRowPointer (y)[x];

                      if (over.alpha == 0)
                          return;

                      if (over.alpha == 255)
                      {
                          pixel = over;
                          return;
                      }

                      const int rest = multiplyBytes (255 - over.alpha, pixel.alpha);
                      const float inverse = reciprocals[(size_t) (over.alpha + rest)];
                      const auto mix = [=] (int colour, int old)
                      { return (uint8) jlimit (0, 255, (int) ((float) (255 * colour + rest * old) * inverse)); };

                      pixel = { (uint8) (over.alpha + rest), mix (over.red, pixel.red), mix (over.green, pixel.green),
                                mix (over.blue, pixel.blue) };
                  });
}

void compositeOverWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float opacity,
                               const SxRect* rect)
{
    const int share = (uint8) (int) (opacity * 255.0f);

    forEachPixel (dest, commonArea (rect, dest, source),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  {
                      const auto over = source.getRowPointer (y)[x];
                      layOver (pixel, multiplyBytes (over.alpha, share), over);
                  });
}

void compositeUnderWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& under, float opacity,
                                const SxRect* rect)
{
    forEachPixel (dest, commonArea (rect, dest, under),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  {
                      const auto old = std::exchange (pixel, under.getRowPointer (y)[x]);
                      layOver (pixel, (uint8) (int) ((float) old.alpha * opacity), old);
                  });
}

void compositeThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                           const SxRect* rect)
{
    forEachPixel (dest, commonArea (rect, dest, source, mask),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  {
                      const auto over = source.getRowPointer (y)[x];
                      layOverPrecisely (pixel, mask.getRowPointer (y)[x] * over.alpha / 255, over);
                  });
}

void compositeThroughInvertedMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                   const SxRect* rect)
{
    forEachPixel (dest, commonArea (rect, dest, source, mask),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  {
                      const auto over = source.getRowPointer (y)[x];
                      layOverPrecisely (pixel, (255 - mask.getRowPointer (y)[x]) * over.alpha / 255, over);
                  });
}

void compositeThroughMaskWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source,
                                      const SxImageAlphaByte& mask, float opacity, const SxRect* rect)
{
    const auto clipped =
        rect != nullptr ? clippedRect (*rect, source.width, source.height) : wholeRect (source.width, source.height);

    forEachPixel (dest, commonArea (&clipped, dest, source, mask),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  {
                      const auto over = source.getRowPointer (y)[x];
                      const auto weight =
                          (int) ((float) mask.getRowPointer (y)[x] * opacity * (float) over.alpha / 255.0f);
                      layOverPrecisely (pixel, weight, over);
                  });
}

void fillColourThroughMask (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask,
                            const SxRect* rect)
{
    forEachPixel (dest, commonArea (rect, dest, mask),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  { layOver (pixel, throughMask (colour, mask.getRowPointer (y)[x]), colour); });
}

void fillColourThroughMaskAt (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask, int dx, int dy,
                              const SxRect* rect)
{
    const auto area = PixelArea::of (rect, mask.width, mask.height);

    for (int y = area.top; y <= area.bottom; ++y)
        for (int x = area.left; x <= area.right; ++x)
            if (dest.contains (x + dx, y + dy))
                layOver (dest.getRowPointer (y + dy)[x + dx], throughMask (colour, mask.getRowPointer (y)[x]), colour);
}

void fillColourThroughInvertedMask (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask)
{
    forEachPixel (dest, commonArea (nullptr, dest, mask),
                  [&] (SxRgbaPixel& pixel, int x, int y)
                  { layOver (pixel, throughMask (colour, 255 - mask.getRowPointer (y)[x]), colour); });
}

void SxImageRgbaBytes::flattenOntoColour (SxRgbaPixel colour)
{
    forEachPixel (*this, PixelArea::whole (width, height),
                  [&] (SxRgbaPixel& pixel, int, int)
                  {
                      const auto over = std::exchange (pixel, colour);
                      layOver (pixel, over.alpha, over);
                  });
}
