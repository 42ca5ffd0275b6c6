#include "dormant/effects/blend/BlendLoop.h"
#include "dormant/effects/blend/ChannelBlends.h"
#include "dormant/effects/blend/FurtherBlends.h"

using namespace ChannelBlends;

namespace
{
/** @param light  (base pixel, source pixel) gives the colours at full strength */
template <class Light>
void lightThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                       const SxImageAlphaByte& mask, float strength, Light light)
{
    blendInto (dest, base, source, mask)
        .by (
            [=] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s, uint8 m)
            {
                const auto mixed = [share = s.alpha] (uint8 own, uint8 lit)
                { return over255 (own * (255 - share) + lit * share); };
                d = laidOver (b, mapColours (mixed, d, light (b, s)), toByte (shareOf (m) * strength * d.alpha));
            });
}

template <class Blend>
auto byGreyOfSource (Blend blend)
{
    return [blend] (SxRgbaPixel b, SxRgbaPixel s) { return mapColours (blend, b, asGrey (s)); };
}

template <class Blend>
void mixInThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                       const SxImageAlphaByte& mask, float strength, const SxRect* rect, Blend blend)
{
    blendInto (dest, base, source, mask)
        .within (rect)
        .by ([=] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s, uint8 m)
             { d = mixPixels (d, mapColours (blend, b, s), m * (s.alpha * strength) / 65535); });
}
}

void blendLinearLightThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                  const SxImageAlphaByte& mask)
{
    lightThroughMask (dest, base, source, mask, 1,
                      [] (SxRgbaPixel b, SxRgbaPixel s) { return mapColours (linearLight, b, s); });
}

void SxImageRgbaBytes::blendGreyLinearLightThroughMask (const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                                        const SxImageAlphaByte& mask, float strength)
{
    lightThroughMask (*this, base, source, mask, strength, byGreyOfSource (linearLight));
}

void blendGreyLinearLightLuminosityThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base,
                                                const SxImageRgbaBytes& source, const SxImageAlphaByte& mask)
{
    lightThroughMask (dest, base, source, mask, 1,
                      [] (SxRgbaPixel b, SxRgbaPixel s)
                      {
                          auto lit = byGreyOfSource (linearLight) (b, s);
                          const auto green = lit.green;
                          lit.rgbToHsl();
                          lit.green = green; // where the lightness now lies
                          lit.hslToRgb();
                          return lit;
                      });
}

void blendGreyBurnThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                               const SxImageAlphaByte& mask)
{
    lightThroughMask (dest, base, source, mask, 1, byGreyOfSource (burn));
}

void blendGreyDodgeThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                const SxImageAlphaByte& mask)
{
    lightThroughMask (dest, base, source, mask, 1, byGreyOfSource (dodge));
}

void blendOverlayByLuminanceThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base,
                                         const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                         const SxRect* rect)
{
    blendInto (dest, base, source, mask)
        .within (rect)
        .by (
            [] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s, uint8 m)
            {
                const auto luminance = greyPixel (0, toByte (s.green * 0.7f + s.red * 0.15f + s.blue * 0.15f));
                d = mixPixels (b, laidOver (d, mapColours (overlayOver256, b, luminance), s.alpha * b.alpha / 255),
                               shareOf (m));
            });
}

void multiplyThroughMaskWithStrength (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base,
                                      const SxImageRgbaBytes& source, const SxImageAlphaByte& mask, float strength,
                                      const SxRect* rect)
{
    mixInThroughMask (dest, base, source, mask, strength, rect, multiplyOver256);
}

void SxImageRgbaBytes::multiplySquaredThroughMask (const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                                   const SxImageAlphaByte& mask, float strength, const SxRect* rect)
{
    mixInThroughMask (*this, base, source, mask, strength, rect,
                      [] (int b, int s) { return squared (multiplyOver256 (b, s)) >> 8; });
}
