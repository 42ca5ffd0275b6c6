#include "dormant/effects/blend/FurtherChannelBlends.h"
#include "dormant/effects/colour/Tints.h"
#include "dormant/effects/masks/Selections.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/tone/BrightnessContrast.h"
#include "framework/image/Compositing.h"

using namespace ChannelBlends;

namespace
{
constexpr auto softLightThrice = [] (int b, int s) { return softLight (softLight (softLight (b, s), s), s); };

/** Of all four bytes at once: the bits that both have, and half of the others. */
inline SxRgbaPixel halfWay (SxRgbaPixel a, SxRgbaPixel b)
{
    return SxRgbaPixel ((a.getPacked() & b.getPacked()) + ((a.getPacked() ^ b.getPacked()) >> 1 & 0x7f7f7f7f));
}
}

void SxImageRgbaBytes::softLightInto (const SxImageRgbaBytes& base, const SxImageRgbaBytes& blend)
{
    pixelsOf (*this, base, blend)
        .blend ([] (SxRgbaPixel& d, SxRgbaPixel a, SxRgbaPixel b)
                { d = withAlpha (mapColours (softLightThrice, a, b), b.alpha); });
}

void SxImageRgbaBytes::softLightColourByMaskInto (const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                                  SxRgbaPixel colour)
{
    pixelsOf (*this, source, mask)
        .blend (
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
    if (&base == this)
    {
        SxImageRgbaBytes copy (base);
        return softLightDuotoneMix (copy, baseWeight, colour, colourAmount);
    }

    const auto softened = [] (uint8 level, uint8 blend)
    {
        const auto once = lightenOrDarken (level, blend);
        return lightenOrDarken (once, once);
    };

    pixelsOf (*this, base)
        .blendInSteps (
            [softened] (SxRgbaPixel& sharp, SxRgbaPixel blend, SxRgbaPixel& other)
            {
                sharp = other;
                const auto soft =
                    mixByByte (sharp, withAlpha (mapColours (softened, sharp, blend), blend.alpha), blend.alpha);
                other = halfWay (sharp, soft);
            },
            [=] (SxRgbaPixel sharp, SxRgbaPixel& own, SxRgbaPixel other)
            { own = mixPixels (withAlpha (other, own.alpha), sharp, baseWeight); },
            [=] (SxRgbaPixel, SxRgbaPixel& own, SxRgbaPixel)
            { own = mixColours (own, lightnessTint (own, colour), colourAmount); });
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
    pixelsOf (*this, at64, at128, at255, mask)
        .blend (
            [] (SxRgbaPixel& first, SxRgbaPixel second, SxRgbaPixel third, SxRgbaPixel fourth, uint8 m)
            {
                const bool isHigh = m >= 128, isLow = m < 64;
                const auto below = choose (isHigh, third, choose (isLow, first, second)),
                           above = choose (isHigh, fourth, choose (isLow, second, third));
                const float share = (shareOf (m) - (isHigh ? 0.5f : (isLow ? 0.0f : 0.25f))) * (isHigh ? 2.0f : 4.0f);
                first = laidOver (below, above, toByte (above.alpha * share));
            });
}
