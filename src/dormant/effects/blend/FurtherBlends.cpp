#include "dormant/effects/blend/FurtherBlends.h"

#include "dormant/effects/blend/FurtherChannelBlends.h"
#include "dormant/effects/colour/HslBytes.h"
#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/StretchedPicture.h"

using namespace ChannelBlends;

namespace
{
/** With the alpha of the first. */
template <bool withSaturation>
[[gnu::always_inline]] inline SxRgbaPixel withHueOf (SxRgbaPixel hues, SxRgbaPixel base)
{
    HslBytes result (hues);
    const HslBytes own (base);
    result.lightness = own.lightness;
    result.saturation = withSaturation ? result.saturation : own.saturation;
    return result.toPixel (hues.alpha);
}

template <bool withSaturation>
void mixInHues (SxImageRgbaBytes& dest, const SxImageRgbaBytes& hues, const SxImageRgbaBytes& base)
{
    pixelsOf (dest, hues, base)
        .blend ([] (SxRgbaPixel& d, SxRgbaPixel a, SxRgbaPixel c)
                { d = mixByByte (d, withHueOf<withSaturation> (a, c), c.alpha); });
}

template <class Blend>
void replaceByBlend (SxImageRgbaBytes& dest, const SxImageRgbaBytes& light, const SxImageRgbaBytes& base, Blend blend)
{
    pixelsOf (dest, light, base)
        .blend ([=] (SxRgbaPixel& d, SxRgbaPixel a, SxRgbaPixel c)
                { d = withAlpha (mapColours (blend, a, c), c.alpha); });
}

template <class Blend>
void blendMasks (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source, Blend blend,
                 const SxRect* rect = nullptr)
{
    pixelsOf (dest, base, source).within (rect).blend ([=] (uint8& d, uint8 b, uint8 s) { d = toByte (blend (b, s)); });
}
}

void blendHslColorOnBase (SxImageRgbaBytes& dest, const SxImageRgbaBytes& hues, const SxImageRgbaBytes& base)
{
    pixelsOf (dest, hues, base)
        .blend ([] (SxRgbaPixel& d, SxRgbaPixel a, SxRgbaPixel c)
                { d = withAlpha (mixByByte (c, withHueOf<true> (a, c), a.alpha), c.alpha); });
}

void blendHslColor (SxImageRgbaBytes& dest, const SxImageRgbaBytes& hues, const SxImageRgbaBytes& base)
{
    mixInHues<true> (dest, hues, base);
}

void blendHslHue (SxImageRgbaBytes& dest, const SxImageRgbaBytes& hues, const SxImageRgbaBytes& base)
{
    mixInHues<false> (dest, hues, base);
}

void blendScreenColour (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, SxRgbaPixel colour)
{
    pixelsOf (dest, source)
        .blend ([colour] (SxRgbaPixel& d, SxRgbaPixel s)
                { d = mixPixels (d, mapColours (screen, colour, s), shareOf (colour.alpha)); });
}

void blendAddByAlpha (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    pixelsOf (dest, base, source)
        .blend (
            [] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s)
            {
                const float alpha = (float) ((255 - b.alpha) * s.alpha) / 255 + b.alpha;
                const auto sum = mapColours (
                    [&] (int x, int y) { return (float) (x * b.alpha + y * s.alpha) / jmax (alpha, 1.0f); }, b, s);
                d = mixPixels (d, withAlpha (sum, toByte (alpha)), shareOf (toByte (alpha)));
            });
}

void blendLinearBurn (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source)
{
    pixelsOf (dest, base, source)
        .blend ([] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s)
                { d = mixPixels (d, mapColours (linearBurn, b, s), shareOf (s.alpha)); });
}

void blendSoftDodge (SxImageRgbaBytes& dest, const SxImageRgbaBytes& light, const SxImageRgbaBytes& base)
{
    replaceByBlend (dest, light, base, softDodge);
}

void blendReflect (SxImageRgbaBytes& dest, const SxImageRgbaBytes& light, const SxImageRgbaBytes& base)
{
    replaceByBlend (dest, light, base, reflect);
}

void blendGreyLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                     float strength)
{
    const auto light = [](uint8 b, uint8 grey) __attribute__ ((always_inline))
    {
        return screen (overlayOver256 ((linearLight (b, grey) + b) / 2, grey), grey);
    };

    pixelsOf (dest, base, source)
        .blend ([=] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s)
                { d = mapColours (mixerFor (strength / 255 * s.alpha), b, blendWithGrey (light, b, greyOf (s))); });
}

void blendLightMap (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& lightMap,
                    float strength)
{
    pixelsOf (dest, base, lightMap)
        .blend (
            [mix = mixerFor (strength)] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel map)
            {
                const auto light = [mix, gain = 2 - (float) colourSum (b) / 765] (int level, int blend)
                {
                    const float e = shareOf (blend);
                    const auto once =
                        e <= 0.5f ? lightenOrDarken (level, blend)
                                  : toByte (squared ((e - 0.5f) * 1.75f) * gain * (float) level + (float) level);
                    return mix (once, lightenOrDarken (once, blend));
                };

                d = withAlpha (mapColours (light, b, map), map.alpha);
            });
}

void colorBurnThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                           float strength, const SxRect* rect)
{
    pixelsOf (dest, base, mask)
        .within (rect)
        .blend ([mix = mixerFor (strength)] (SxRgbaPixel& d, SxRgbaPixel b, uint8 m)
                { d = mapChannels (mix, d, blendWithGrey (colourBurn, b, m)); });
}

void multiplyByMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask, float strength)
{
    pixelsOf (dest, base, mask)
        .blend ([strength] (SxRgbaPixel& d, SxRgbaPixel b, uint8 m)
                { d = mixColours (b, blendWithGrey (multiply, b, m), strength); });
}

void multiplyByMaskWeighted (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                             const SxImageAlphaByte* weights, float strength)
{
    if (weights == nullptr)
        return multiplyByMask (dest, base, mask, strength);

    pixelsOf (dest, base, mask, *weights)
        .blend (
            [strength] (SxRgbaPixel& d, SxRgbaPixel b, uint8 m, uint8 w) {
                d = choose (w == 0, d,
                            mapColours (mixerFor (shareOf (w) * strength), b, blendWithGrey (multiply, b, m)));
            });
}

void multiplyColourThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                                SxRgbaPixel colour)
{
    pixelsOf (dest, base, mask)
        .blend ([colour] (SxRgbaPixel& d, SxRgbaPixel b, uint8 m)
                { d = mixPixels (d, mapColours (multiply, b, colour), shareOf (multiply (colour.alpha, m))); });
}

void SxImageRgbaBytes::multiplyThroughMask (const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                            float strength)
{
    pixelsOf (*this, source, mask)
        .blend ([strength] (SxRgbaPixel& d, SxRgbaPixel s, uint8 m)
                { d = mixColours (d, mapColours (multiply, d, s), shareOf (multiply (m, s.alpha)) * strength); });
}

void SxImageRgbaBytes::darkenBy (const SxImageRgbaBytes& base, const SxImageRgbaBytes& other, float amount)
{
    pixelsOf (*this, base, other)
        .blend ([amount] (SxRgbaPixel& d, SxRgbaPixel a, SxRgbaPixel c)
                { d = mixColours (a, mapColours (darken, a, c), amount); });
}

void blendOverlayWithStrength (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                               float strength, const SxRect* rect)
{
    const auto area = areaOf (rect, dest, base);

    if (area.isEmpty())
        return;

    const StretchedPicture layer (source, base.width, base.height, dest);

    const auto blend = [strength] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s)
    { d = laidOver (d, mapColours (overlay, b, s), toByte ((float) over255 (s.alpha * b.alpha) * strength)); };

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    HeapBlock<SxRgbaPixel> buffer;
                    blendRows (blend, area.getWidth(), &pixelAt (dest, area.left, y), &pixelAt (base, area.left, y),
                               layer.getRow (area, y, buffer));
                });
}

void blendOverlayThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                              const SxImageAlphaByte& mask, const SxRect* rect)
{
    pixelsOf (dest, base, source, mask)
        .within (rect)
        .blend ([] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s, uint8 m)
                { d = laidOver (d, mapColours (overlay, b, s), multiply (multiply (s.alpha, b.alpha), m)); });
}

void blendOverlayColourThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                                    SxRgbaPixel colour, const SxRect* rect)
{
    pixelsOf (dest, base, mask)
        .within (rect)
        .blend ([colour] (SxRgbaPixel& d, SxRgbaPixel b, uint8 m)
                { d = laidOver (d, mapColours (overlay, b, colour), b.alpha * multiply (colour.alpha, m) / 255); });
}

void SxImageRgbaBytes::blendOverlayByGreyDistance (const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                                   float strength, int referenceLevel)
{
    pixelsOf (*this, base, source)
        .blend (
            [=] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s)
            {
                const float distance = std::abs (greyOf (s) - (float) referenceLevel) / 255;
                d = laidOver (d, mapColours (overlayOver256, b, s),
                              toByte (distance * (float) (s.alpha * b.alpha) * strength / 255));
            });
}

void hardLightPixelOver (SxRgbaPixel& dest, SxRgbaPixel source, SxRgbaPixel base)
{
    dest = laidOver (dest, mapColours (overlay, source, base), source.alpha * base.alpha / 255);
}

void overlayPixelWithValue (SxRgbaPixel& dest, SxRgbaPixel base, uint8 value)
{
    hardLightPixelOver (dest, base, greyPixel (255, value));
}

void dodgePixelByColour (SxRgbaPixel& out, SxRgbaPixel in, SxRgbaPixel colour) { out = mapColours (dodge, in, colour); }

void dodgePixelByValue (SxRgbaPixel& out, SxRgbaPixel in, uint8 value)
{
    dodgePixelByColour (out, in, greyPixel (255, value));
}

void screenMask (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source)
{
    blendMasks (dest, base, source, screen);
}

void hardLightMask (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source)
{
    blendMasks (dest, base, source, hardLight);
}

void multiplyMask (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source)
{
    blendMasks (dest, base, source, multiplyOver256);
}

void overlayMask (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source,
                  const SxRect* rect)
{
    blendMasks (dest, base, source, overlayOver256, rect);
}
