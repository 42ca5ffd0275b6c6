#include "dormant/effects/blend/BlendLoop.h"
#include "dormant/effects/blend/ChannelBlends.h"
#include "dormant/effects/colour/Tints.h"
#include "dormant/effects/masks/Selections.h"
#include "dormant/effects/tone/BrightnessContrast.h"
#include "framework/image/Compositing.h"

using namespace ChannelBlends;

namespace
{
constexpr auto softLightThrice = [] (int b, int s) { return softLight (softLight (softLight (b, s), s), s); };
}

void SxImageRgbaBytes::softLightInto (const SxImageRgbaBytes& base, const SxImageRgbaBytes& blend)
{
    blendInto (*this, base, blend)
        .by ([] (SxRgbaPixel& d, SxRgbaPixel a, SxRgbaPixel b)
             { d = withAlpha (mapColours (softLightThrice, a, b), b.alpha); });
}

void SxImageRgbaBytes::softLightColourByMaskInto (const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                                  SxRgbaPixel colour)
{
    blendInto (*this, source, mask)
        .by (
            [colour] (SxRgbaPixel& d, SxRgbaPixel s, uint8 m)
            {
                const int share = m * colour.alpha >> 8;
                d = mapColours ([share] (int level, int tint)
                                { return softLightThrice (level, ((255 - share) * 128 + tint * share) / 255); },
                                s, colour);
            });
}

void SxImageRgbaBytes::softLightDuotoneMix (SxImageRgbaBytes& base, float baseWeight, SxRgbaPixel colour,
                                            float colourAmount)
{
    const auto softened = [] (int level, int blend)
    {
        const auto once = lightenOrDarken (level, shareOf (blend));
        return lightenOrDarken (once, shareOf (once));
    };

    pixelsOf (*this, base)
        .forEach (
            [=] (SxRgbaPixel& own, SxRgbaPixel& other)
            {
                const auto blend = own, sharp = other;
                other = mixPixels (sharp, withAlpha (mapColours (softened, sharp, blend), blend.alpha),
                                   shareOf (blend.alpha) * 0.5f);

                const auto mixed = mixPixels (withAlpha (other, blend.alpha), sharp, baseWeight);
                own = mixColours (mixed, lightnessTint (mixed, colour), colourAmount);
            });
}

void SxImageRgbaBytes::applySoftGlowDuotone (SxRgbaPixel colour, float colourAmount, float blurRadius, float glowAmount,
                                             float punch)
{
    SxImageRgbaBytes sharp (width, height);
    adjustBrightnessContrast (sharp, *this, punch * 0.25f, punch * 0.45f);
    boxBlurInto (sharp, *this, blurRadius);
    softLightDuotoneMix (sharp, 1 - glowAmount, colour, colourAmount);
}

void SxImageRgbaBytes::addGlow (SxRgbaPixel colour, float threshold, float radius, float opacity)
{
    SxImageRgbaBytes glow (width, height), core (width, height);

    pixelsOf (glow, *this)
        .forEach (
            [=] (SxRgbaPixel& out, SxRgbaPixel p)
            {
                out = withAlpha (colour, toByte (toByte (shareOf (p.alpha) * colour.alpha)
                                                 * pixelHighlightWeight (p, 1 - threshold, threshold)));
            });

    const float blurRadius = radius * 0.5f + 1;
    boxBlurInto (glow, core, blurRadius);
    boxBlurInto (core, glow, blurRadius);
    compositeOver (core, glow);
    boxBlurInto (core, glow, blurRadius);
    compositeOverWithOpacity (*this, glow, toUnit (opacity));
}

void SxImageRgbaBytes::blendFourByMask (const SxImageRgbaBytes& at255, const SxImageRgbaBytes& at128,
                                        const SxImageRgbaBytes& at64, const SxImageAlphaByte& mask)
{
    blendInto (*this, at64, at128, at255, mask)
        .by (
            [] (SxRgbaPixel& first, SxRgbaPixel second, SxRgbaPixel third, SxRgbaPixel fourth, uint8 m)
            {
                const bool isHigh = m >= 128, isLow = m < 64;
                const auto below = choose (isHigh, third, choose (isLow, first, second)),
                           above = choose (isHigh, fourth, choose (isLow, second, third));
                const float share = (shareOf (m) - (isHigh ? 0.5f : (isLow ? 0.0f : 0.25f))) * (isHigh ? 2.0f : 4.0f);
                first = laidOver (below, above, toByte (above.alpha * share));
            });
}
