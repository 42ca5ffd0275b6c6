#include "dormant/effects/blend/FurtherBlends.h"
#include "dormant/effects/blend/FurtherChannelBlends.h"
#include "dormant/effects/colour/HslBytes.h"
#include "dormant/effects/support/PixelLoops.h"

using namespace ChannelBlends;

namespace
{
// The steps of a light through a mask. They get the lit colours, the destination, the base, the source and the mask.

template <class Blend>
auto lightByGrey (Blend blend)
{
    return [blend] (SxRgbaPixel& lit, SxRgbaPixel, SxRgbaPixel b, SxRgbaPixel s, uint8)
    { lit = blendWithGrey (blend, b, greyOf (s)); };
}

// Green stays where it is, and so stands in for the lightness on the way back.
constexpr auto toHueAndSaturation = [] (SxRgbaPixel& lit, auto...)
{
    const HslBytes hsl (lit);
    lit = { lit.alpha, (uint8) hsl.hue, lit.green, (uint8) hsl.saturation };
};

constexpr auto backToColours = [] (SxRgbaPixel& lit, auto...)
{ lit = HslBytes (lit.red, lit.blue, lit.green).toPixel (lit.alpha); };

auto showThroughMask (float strength = 1)
{
    return [strength] (SxRgbaPixel lit, SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s, uint8 m)
    { d = laidOver (b, mixByByte (d, lit, s.alpha), toByte (shareOf (m) * strength * d.alpha)); };
}

template <class Blend>
void mixInThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                       const SxImageAlphaByte& mask, float strength, const SxRect* rect, Blend blend)
{
    pixelsOf (dest, base, source, mask)
        .within (rect)
        .blend ([=] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s, uint8 m)
                { d = mixPixels (d, mapColours (blend, b, s), m * (s.alpha * strength) / 65535); });
}
}

void blendLinearLightThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                  const SxImageAlphaByte& mask)
{
    pixelsOf (dest, base, source, mask)
        .blendInSteps ([] (SxRgbaPixel& lit, SxRgbaPixel, SxRgbaPixel b, SxRgbaPixel s, uint8)
                       { lit = mapColours (linearLight, b, s); },
                       showThroughMask());
}

void SxImageRgbaBytes::blendGreyLinearLightThroughMask (const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                                        const SxImageAlphaByte& mask, float strength)
{
    pixelsOf (*this, base, source, mask).blendInSteps (lightByGrey (linearLight), showThroughMask (strength));
}

void blendGreyLinearLightLuminosityThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base,
                                                const SxImageRgbaBytes& source, const SxImageAlphaByte& mask)
{
    pixelsOf (dest, base, source, mask)
        .blendInSteps (lightByGrey (linearLight), toHueAndSaturation, backToColours, showThroughMask());
}

void blendGreyBurnThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                               const SxImageAlphaByte& mask)
{
    pixelsOf (dest, base, source, mask).blendInSteps (lightByGrey (burn), showThroughMask());
}

void blendGreyDodgeThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                const SxImageAlphaByte& mask)
{
    pixelsOf (dest, base, source, mask).blendInSteps (lightByGrey (dodge), showThroughMask());
}

void blendOverlayByLuminanceThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base,
                                         const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                         const SxRect* rect)
{
    pixelsOf (dest, base, source, mask)
        .within (rect)
        .blend (
            [] (SxRgbaPixel& d, SxRgbaPixel b, SxRgbaPixel s, uint8 m)
            {
                const auto luminance = toByte (s.green * 0.7f + s.red * 0.15f + s.blue * 0.15f);
                d = mixByByte (
                    b, laidOver (d, blendWithGrey (overlayOver256, b, luminance), over255 (s.alpha * b.alpha)), m);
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
