#include "framework/image/BlendModes.h"

#include "framework/core/Parallel.h"
#include "framework/core/SxRect.h"
#include "framework/image/Compositing.h"
#include "framework/image/VectorCode.h"

#include <cstring>

// Channel values are whole numbers held in floats, which the compiler turns into vector code; every result is that of
// whole-number arithmetic.

namespace
{
/** x / 255 without its fraction; right for whole x up to 200000. */
inline float over255 (float x) { return (float) (int) ((x + 0.5f) * (1.0f / 255.0f)); }

inline float rounded255 (float x) { return over255 (x + 127.0f); }
inline float smaller (float a, float b) { return a < b ? a : b; }
inline float larger (float a, float b) { return a > b ? a : b; }
inline float whole (float x) { return (float) (int) x; }

// Each mode: the colour that an opaque base and an opaque source give, from the base's channel b and the source's s.

struct Darken
{
    float operator() (float b, float s) const { return smaller (b, s); }
};

struct Multiply
{
    float operator() (float b, float s) const { return whole (b * s * (1.0f / 256.0f)); }
};

struct ColorBurn
{
    float operator() (float b, float s) const
    {
        const float kept = larger (255.0f - 255.0f * (255.0f - b) / larger (s, 1.0f), 0.0f);
        return s < 1.0f ? 0.0f : whole (kept);
    }
};

struct Screen
{
    float operator() (float b, float s) const { return 255.0f - over255 ((255.0f - b) * (255.0f - s) + 254.0f); }
};

struct ColorDodge
{
    float operator() (float b, float s) const { return whole (smaller (b * 256.0f / (256.0f - s), 255.0f)); }
};

struct Overlay
{
    float operator() (float b, float s) const
    {
        const float dark = over255 (2.0f * b * s);
        const float light = 255.0f - over255 (2.0f * (255.0f - b) * (255.0f - s));
        return b < 128.0f ? dark : light;
    }
};

struct HardLight
{
    float operator() (float b, float s) const { return Overlay() (s, b); }
};

struct SoftLight
{
    float operator() (float b, float s) const
    {
        const float multiplied = rounded255 (b * s);
        const float screened = 255.0f - rounded255 ((255.0f - b) * (255.0f - s));
        return rounded255 ((255.0f - b) * multiplied) + rounded255 (b * screened);
    }
};

inline float burn (float b, float s) { return larger (b - over255 ((255.0f - b) * (255.0f - s) + 254.0f), 0.0f); }

struct LinearLight
{
    float operator() (float b, float s) const { return over255 ((255.0f - s) * burn (b, s) + s * ColorDodge() (b, s)); }
};

constexpr int blockLength = 256;

inline float channel (uint32 pixel, int shift) { return (float) (int) (pixel >> shift & 255); }
inline uint32 toChannel (float value, int shift) { return (uint32) (int) value << shift; }

/** Blends the source into a run of base pixels and lays it over them. */
template <class Blend>
void blendRun (uint32* pixels, const uint32* source, int count)
{
    runAsVectorCode (
        [=]
        {
            const Blend blend;

            for (int i = 0; i < count; ++i)
            {
                const uint32 basePixel = pixels[i], sourcePixel = source[i];
                const float baseAlpha = channel (basePixel, 0), sourceAlpha = channel (sourcePixel, 0);
                const float baseWeight = rounded255 ((255.0f - sourceAlpha) * baseAlpha);
                const float alpha = sourceAlpha + baseWeight;
                const float inverse = 1.0f / larger (alpha, 1.0f);

                uint32 opaque = 255, mixed = toChannel (alpha, 0);

                for (int shift = 8; shift <= 24; shift += 8)
                {
                    const float b = channel (basePixel, shift), s = channel (sourcePixel, shift);
                    const float colour = over255 ((255.0f - baseAlpha) * s + baseAlpha * blend (b, s));
                    opaque |= toChannel (colour, shift);
                    mixed |= toChannel ((colour * sourceAlpha + b * baseWeight) * inverse, shift);
                }

                const uint32 result = sourceAlpha > 254.0f ? opaque : mixed;
                pixels[i] = sourceAlpha < 1.0f ? basePixel : result;
            }
        });
}

/** Copies part of a row, with transparent black for what lies outside. */
void readRun (const SxImageRgbaBytes& image, int x, int y, int count, uint32* out)
{
    const int inside = y >= 0 && y < image.height ? jlimit (0, count, image.width - x) : 0;

    if (inside > 0)
        std::memcpy (out, image.getRowPointer (y) + x, (size_t) inside * 4);

    std::fill (out + inside, out + count, 0u);
}

/** Changes the base's pixels in the area (null or unset: all of them) and stores them in the destination, on all cores.
    @param changeRun  (x, y, count, pixels): at most blockLength pixels of one row */
template <class ChangeRun>
void changePixels (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxRect* area, ChangeRun changeRun)
{
    int left = 0, top = 0, right = jmin (base.width, dest.width), bottom = jmin (base.height, dest.height);

    if (area != nullptr && ! area->isUnset())
    {
        left = jlimit (0, dest.width, (int) area->left);
        top = jlimit (0, dest.height, (int) area->top);
        right = jlimit (0, dest.width, (int) std::floor (area->right) + 1);
        bottom = jlimit (0, dest.height, (int) std::floor (area->bottom) + 1);
    }

    if (left >= right || top >= bottom)
        return;

    const int rowsPerPart = jmax (1, 65536 / (right - left));
    const int numParts = (bottom - top + rowsPerPart - 1) / rowsPerPart;

    parallelFor (numParts,
                 [&] (int part)
                 {
                     uint32 pixels[blockLength];
                     const int firstRow = top + part * rowsPerPart;

                     for (int y = firstRow; y < jmin (bottom, firstRow + rowsPerPart); ++y)
                     {
                         for (int x = left; x < right; x += blockLength)
                         {
                             const int count = jmin (blockLength, right - x);
                             readRun (base, x, y, count, pixels);
                             changeRun (x, y, count, pixels);
                             std::memcpy (dest.getRowPointer (y) + x, pixels, (size_t) count * 4);
                         }
                     }
                 });
}

template <class Blend>
void blendImages (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                  const SxRect* area = nullptr)
{
    changePixels (dest, base, area,
                  [&] (int x, int y, int count, uint32* pixels)
                  {
                      uint32 sourcePixels[blockLength];
                      readRun (source, x, y, count, sourcePixels);
                      blendRun<Blend> (pixels, sourcePixels, count);
                  });
}

SxRgbaPixel movedTowards (SxRgbaPixel from, SxRgbaPixel to, int weight)
{
    const auto mix = [weight] (int a, int b) { return (uint8) ((a * (255 - weight) + b * weight) / 255); };
    return { mix (from.alpha, to.alpha), mix (from.red, to.red), mix (from.green, to.green), mix (from.blue, to.blue) };
}

template <class Blend>
SxRgbaPixel blendedColours (SxRgbaPixel a, SxRgbaPixel b, Blend blend)
{
    const auto channelOf = [&] (uint8 first, uint8 second) { return (uint8) (int) blend (first, second); };
    return { a.alpha, channelOf (a.red, b.red), channelOf (a.green, b.green), channelOf (a.blue, b.blue) };
}
}

void blendDarken (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    blendImages<Darken> (dest, base, source);
}

void blendScreen (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    blendImages<Screen> (dest, base, source);
}

void blendColorDodge (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    blendImages<ColorDodge> (dest, base, source);
}

void blendLinearLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    blendImages<LinearLight> (dest, base, source);
}

void blendColorBurn (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source, float)
{
    blendImages<ColorBurn> (dest, base, source);
}

void blendHardLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source, float)
{
    blendImages<HardLight> (dest, base, source);
}

void blendMultiply (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                    const SxRect* area)
{
    blendImages<Multiply> (dest, base, source, area);
}

void blendSoftLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                     const SxRect* area)
{
    blendImages<SoftLight> (dest, base, source, area);
}

void blendOverlay (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                   const SxRect* area)
{
    if (source.width == base.width && source.height == base.height)
    {
        blendImages<Overlay> (dest, base, source, area);
        return;
    }

    const float stepX = (float) source.width / (float) jmax (1, base.width);
    const float stepY = (float) source.height / (float) jmax (1, base.height);

    changePixels (dest, base, area,
                  [&] (int x, int y, int count, uint32* pixels)
                  {
                      uint32 stretched[blockLength];

                      for (int i = 0; i < count; ++i)
                          stretched[i] =
                              source.getPixel ((int) ((float) (x + i) * stepX), (int) ((float) y * stepY)).getPacked();

                      blendRun<Overlay> (pixels, stretched, count);
                  });
}

void blendLighten (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source, float strength)
{
    changePixels (dest, dest, nullptr,
                  [&] (int x, int y, int count, uint32* pixels)
                  {
                      uint32 basePixels[blockLength], sourcePixels[blockLength];
                      readRun (base, x, y, count, basePixels);
                      readRun (source, x, y, count, sourcePixels);

                      for (int i = 0; i < count; ++i)
                      {
                          const float weight = channel (sourcePixels[i], 0);
                          uint32 result = pixels[i] & 255;

                          for (int shift = 8; shift <= 24; shift += 8)
                          {
                              const float lighter = larger (channel (basePixels[i], shift),
                                                            whole (channel (sourcePixels[i], shift) * strength));
                              const float old = channel (pixels[i], shift);
                              result |= toChannel (over255 (old * (255.0f - weight) + lighter * weight), shift);
                          }

                          pixels[i] = result;
                      }
                  });
}

void blendWithMode (CompositeMode mode, SxImageRgbaBytes& dest, const SxImageRgbaBytes& source)
{
    switch (mode)
    {
        case CompositeMode::normal: compositeOver (dest, source); break;
        case CompositeMode::darken: blendDarken (dest, dest, source); break;
        case CompositeMode::multiply: blendMultiply (dest, dest, source); break;
        case CompositeMode::colorBurn: blendColorBurn (dest, dest, source, 1.0f); break;
        case CompositeMode::lighten: blendLighten (dest, dest, source, 1.0f); break;
        case CompositeMode::screen: blendScreen (dest, dest, source); break;
        case CompositeMode::colorDodge: blendColorDodge (dest, dest, source); break;
        case CompositeMode::overlay: blendOverlay (dest, dest, source); break;
        case CompositeMode::softLight: blendSoftLight (dest, dest, source); break;
        case CompositeMode::hardLight: blendHardLight (dest, dest, source, 1.0f); break;
        case CompositeMode::vividLight: break;
        case CompositeMode::linearLight: blendLinearLight (dest, dest, source); break;
    }
}

void computeDodgePixel (SxRgbaPixel& pixel, SxRgbaPixel a, SxRgbaPixel b)
{
    pixel = movedTowards (pixel, blendedColours (a, b, ColorDodge()), b.alpha);
}

void computeBurnPixel (SxRgbaPixel& pixel, SxRgbaPixel a, SxRgbaPixel b)
{
    pixel = movedTowards (pixel, blendedColours (a, b, burn), b.alpha);
}
