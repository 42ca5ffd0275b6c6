#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/tone/BrightnessContrast.h"
#include "framework/image/ResampleMode.h"

namespace
{
/** Calls change (x, y, byte of the table) for the texture, scaled and repeated over the area. */
template <class Change>
void forEachTexel (const PixelArea& area, const SxImageAlphaByte& texture, float scale, const ByteTable& table,
                   Change&& change)
{
    if (texture.getNumPixels() == 0)
        return;

    constexpr int largestSide = 16384;
    const auto scaled = [=] (int size) { return jlimit (1, largestSide, toInt ((float) size * scale)); };
    const auto tile = SxImageAlphaByte::createCopy (&texture);
    tile->resizeInPlace (scaled (texture.width), scaled (texture.height), ResampleMode::bilinear);

    forEachPosition (area,
                     [&] (int x, int y) { change (x, y, table[pixelAt (*tile, x % tile->width, y % tile->height)]); });
}
}

void SxImageRgbaBytes::applyPaperTexture (const SxImageRgbaBytes& source, SxImageRgbaBytes& target,
                                          const SxImageAlphaByte& texture, float scale, float strength, bool soft)
{
    const int threshold = toInt (255 - strength * 255), ramp = soft ? 255 - threshold : threshold;
    const auto kept = makeByteTable (
        [=] (int level)
        { return level < threshold ? 0 : (ramp > 0 ? (float) (level - threshold) / (float) ramp * 255 : 255); });

    forEachTexel (areaOf (nullptr, source, target), texture, scale, kept,
                  [&] (int x, int y, float share)
                  {
                      const auto pixel = pixelAt (source, x, y);
                      pixelAt (target, x, y) = withAlpha (pixel, toByte (share / 255 * pixel.alpha));
                  });
}

void SxImageAlphaByte::applyPaperTexture (const SxImageAlphaByte& texture, float scale, float gain, bool linear,
                                          float strength)
{
    const auto curved = [] (float level)
    { return adjustBrightnessContrastValue (adjustBrightnessContrastValue (level / 255, -0.15f, 0), 0, 0.45f) * 255; };
    const auto kept =
        makeByteTable ([&] (int level) { return linear ? (float) level * (gain + 0.25f) : curved ((float) level); });

    forEachTexel (areaOf (nullptr, *this), texture, scale, kept,
                  [&] (int x, int y, float share)
                  {
                      auto& value = pixelAt (*this, x, y);
                      value = toByte (value * (1 - (1 - share / 255) * strength));
                  });
}

// The ratio to the local mean has no use for the level and the strength.
void SxImageAlphaByte::buildContrastLineMask (SxImageAlphaByte& dest, const SxImageAlphaByte* limit, float radius,
                                              float /*level*/, float /*strength*/, float blurRadius, float gamma) const
{
    SxImageAlphaByte lines (width, height);
    localMeanRatio (lines, radius, gamma);
    lines.invert();
    lines.adjustBrightnessContrast (lines, 0.4f, 0.985f);

    if (blurRadius > 0)
        fractionalBoxBlurInto (lines, lines, blurRadius);

    if (limit != nullptr)
        pixelsOf (lines, *limit).forEach ([] (uint8& line, float share) { line = toByte (share / 255 * line); });

    dest.copyFrom (lines);
}

void SxImageRgbaBytes::buildContrastLineMask (SxImageAlphaByte& dest, const SxImageAlphaByte* limit, float radius,
                                              float level, float strength, float blurRadius, float gamma) const
{
    SxImageAlphaByte (*this).buildContrastLineMask (dest, limit, radius, level, strength, blurRadius, gamma);
}

void SxImageRgbaBytes::drawContrastLines (SxImageRgbaBytes& dest, const SxImageAlphaByte* limit, float radius,
                                          float level, float strength, float blurRadius, float gamma) const
{
    SxImageAlphaByte lines (width, height);
    buildContrastLineMask (lines, limit, radius, level, strength, blurRadius, gamma);
    dest.copyFromAlpha (lines);
}
