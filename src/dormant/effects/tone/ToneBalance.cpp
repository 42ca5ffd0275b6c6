#include "dormant/effects/tone/ToneBalance.h"

#include "dormant/effects/blend/FurtherBlends.h"
#include "dormant/effects/blend/FurtherChannelBlends.h"
#include "dormant/effects/colour/HueModels.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/tone/BrightnessContrast.h"
#include "framework/image/BlendModes.h"
#include "framework/image/Compositing.h"

namespace
{
void overlayInHsl (SxRgbaPixel& hsl, int value, float saturationFactor)
{
    const int lightness = hsl.green;
    hsl.green = toByte (lightness < 128 ? (float) (value * lightness) / 128
                                        : 255 - (float) ((255 - value) * (255 - lightness)) / 128);
    hsl.blue = toByte (hsl.blue * saturationFactor);
}

SxRgbaPixel overlaidLightness (SxRgbaPixel p, int value, float saturationFactor, int times = 1)
{
    p.rgbToHsl();

    for (int i = 0; i < times; ++i)
        overlayInHsl (p, value, saturationFactor);

    p.hslToRgb();
    return p;
}

/** 1 in dark surroundings, falling to 0 between 0.45 and 0.6. */
float shadowWeight (uint8 surroundings)
{
    const float t = shareOf (surroundings);
    return t >= 0.6f ? 0 : toUnit (1 - (t - 0.45f) / 0.15f);
}

SxRgbaPixel weakened (SxRgbaPixel changed, SxRgbaPixel original, float strength)
{
    return strength < 1 ? mixPixels (changed, original, 1 - strength) : changed;
}

SxRef<SxImageAlphaByte> lightnessOf (const SxImageRgbaBytes& image)
{
    auto mask = makeRef<SxImageAlphaByte> (image.width, image.height);
    pixelsOf (*mask, image).forEach ([] (uint8& out, SxRgbaPixel p) { out = (uint8) pixelLightness (p); });
    return mask;
}

/** The radius is meant for 1024 pixels. */
SxRef<SxImageAlphaByte> smoothed (const SxImageAlphaByte& mask, float radius)
{
    auto result = makeRef<SxImageAlphaByte> (mask.width, mask.height);
    SxImageAlphaByte::smoothBoxBlurInto (mask, *result, radius * sizeScale (mask));
    return result;
}

void softenHighlights (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxImageAlphaByte& lightness,
                       float strength, float saturationFactor)
{
    pixelsOf (dest, source, lightness, *smoothed (lightness, 142))
        .forEach ([=] (SxRgbaPixel& out, SxRgbaPixel in, uint8 own, uint8 around)
                  { out = highlightSoftenPixel (in, own, around, strength, saturationFactor); });
}

void raiseMiddleTones (SxImageRgbaBytes& image) { image.applyLevels (0, 255, 0.4f, 1); }

void mixTowardsGrey (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float amount)
{
    dest.mixTowardsWeightedGrey (source, 0.33f, 0.34f, 0.33f, amount);
}
}

SxRgbaPixel shadowLiftPixel (SxRgbaPixel pixel, uint8 darkness, uint8 surroundings, float strength,
                             float saturationFactor)
{
    const float weight = shadowWeight (surroundings);
    const auto overlaid = [=] (SxRgbaPixel p, int times)
    { return overlaidLightness (p, darkness, saturationFactor, times); };
    const auto lifted = weight < 1 ? overlaid (weakened (overlaid (pixel, 1), pixel, weight), 1) : overlaid (pixel, 2);
    return weakened (weakened (lifted, pixel, weight * 0.5f), pixel, strength);
}

SxRgbaPixel shadowLiftOverlayPixel (SxRgbaPixel pixel, uint8 darkness, uint8 surroundings, float strength)
{
    auto lifted = pixel;

    for (float share : { 1.0f, 0.5f })
    {
        overlayPixelWithValue (lifted, lifted, darkness);
        lifted = weakened (lifted, pixel, shadowWeight (surroundings) * share);
    }

    return weakened (lifted, pixel, strength);
}

SxRgbaPixel highlightSoftenPixel (SxRgbaPixel pixel, uint8 lightness, uint8 surroundings, float strength,
                                  float saturationFactor)
{
    const float weight = toUnit ((shareOf (surroundings) - 0.5f) * 2) * (float) colourSum (pixel) / 765;
    auto softened = pixel;

    for (int pass = 0; pass < 2 && weight > 0; ++pass)
        softened = weakened (overlaidLightness (softened, 255 - lightness, saturationFactor), pixel, weight);

    return weakened (softened, pixel, strength);
}

SxRgbaPixel contrastBoostPixel (SxRgbaPixel pixel, uint8 level, float strength)
{
    auto boosted = pixel;
    adjustPixelBrightnessContrast (boosted, -0.05f, 0.55f);
    return weakened (mixPixels (boosted, pixel, smoothStep (1 - std::abs (2 * shareOf (level) - 1))), pixel, strength);
}

void SxImageRgbaBytes::balanceToneFrom (const SxImageRgbaBytes& source, float shadowStrength, float highlightStrength,
                                        float saturationFactor)
{
    const auto lightness = lightnessOf (source);
    softenHighlights (*this, source, *lightness, highlightStrength, saturationFactor);

    lightness->invert();
    const auto darkness = smoothed (*lightness, 12);

    pixelsOf (*this, *darkness, *smoothed (*darkness, 2))
        .forEach ([=] (SxRgbaPixel& p, uint8 own, uint8 around)
                  { p = shadowLiftPixel (p, own, 255 - around, shadowStrength, saturationFactor); });
}

void SxImageRgbaBytes::softenHighlightsFrom (const SxImageRgbaBytes& source, float saturationFactor)
{
    softenHighlights (*this, source, *lightnessOf (source), 1, saturationFactor);
}

void SxImageRgbaBytes::liftShadowsFrom (const SxImageRgbaBytes& source, float strength)
{
    const auto darkness = lightnessOf (source);
    darkness->invert();

    SxImageAlphaByte blurred (source.width, source.height);
    SxImageAlphaByte::fractionalBoxBlurInto (*darkness, blurred, 17 * sizeScale (*this));

    pixelsOf (*this, source, *darkness, blurred)
        .forEach ([strength] (SxRgbaPixel& out, SxRgbaPixel in, uint8 own, uint8 around)
                  { out = shadowLiftOverlayPixel (in, own, 255 - around, strength); });
}

void balanceToneWithLevels (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float shadowStrength,
                            float highlightStrength, float saturationFactor)
{
    dest.copyPixelsFrom (source);
    raiseMiddleTones (dest);
    dest.balanceToneFrom (dest, shadowStrength, highlightStrength, saturationFactor);
}

void balanceToneWithMaskedLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float shadowStrength,
                                 float highlightStrength, float saturationFactor)
{
    balanceToneWithLevels (dest, source, shadowStrength, highlightStrength, saturationFactor);

    const SxImageRgbaBytes balanced (dest);
    SxImageAlphaByte mask (dest.width, dest.height);
    balanced.toneRangeMaskInto (mask, 125, 175, 55);
    dest.blendGreyLinearLightThroughMask (dest, balanced, mask, 0.45f);
    balanced.toneRangeMaskInto (mask, 0, 75, 25);
    dest.multiplySquaredThroughMask (dest, balanced, mask, 1);
}

void SxImageRgbaBytes::balanceToneSharpened (const SxImageRgbaBytes& source, float shadowStrength,
                                             float highlightStrength, float sharpenAmount, float colourAmount)
{
    mixTowardsGrey (*this, source, 1 - colourAmount);
    raiseMiddleTones (*this);

    SxImageAlphaByte notBlack (width, height);
    toneRangeMaskInto (notBlack, 25, 255, 25);
    balanceToneFrom (*this, shadowStrength, highlightStrength, 1.25f);

    SxImageRgbaBytes sharpened (width, height);
    sharpened.unsharpMaskFast (*this, 50 * sizeScale (*this), sharpenAmount);
    compositeThroughMask (*this, sharpened, notBlack);
}

void glowBySoftLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source)
{
    SxImageRgbaBytes negative (source.width, source.height);
    mixTowardsGrey (negative, source, 1);
    negative.invertColours();
    SxImageRgbaBytes::boxBlurInto (negative, negative, 10 * sizeScale (dest));
    blendSoftLight (dest, source, negative);
}
