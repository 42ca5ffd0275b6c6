#include "dormant/effects/blend/BlendLoop.h"
#include "dormant/effects/blend/ChannelBlends.h"
#include "dormant/effects/blend/FurtherBlends.h"
#include "dormant/effects/blend/HslBytes.h"

using namespace ChannelBlends;

namespace
{
/** @param light  (base pixel, source pixel) gives the colours at full strength */
template <class Light>
void lightThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                       const SxImageAlphaByte& mask, float strength, Light light)
{
    blendInto (dest, base, source, mask)
        .by ([=] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s, uint8 m)
             { d = laidOver (b, mixByByte (d, light (b, s), s.alpha), toByte (shareOf (m) * strength * d.alpha)); });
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
                          const auto lit = byGreyOfSource (linearLight) (b, s);
                          HslBytes hsl (lit);
                          hsl.lightness = lit.green;
                          return hsl.toPixel (lit.alpha);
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
                d = mixByByte (b, laidOver (d, mapColours (overlayOver256, b, luminance), over255 (s.alpha * b.alpha)),
                               m);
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
