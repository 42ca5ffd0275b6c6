#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// Blends beyond those of the layers. They work where all their rasters reach, and the destination may be any of the
// others. A rectangle that is left out means everything; strengths run from 0 to 1.

// Hue from the first picture and lightness from the second.
/** The first one's saturation, mixed into the second by the first one's alpha. */
void blendHslColorOnBase (SxImageRgbaBytes& dest, const SxImageRgbaBytes& hues, const SxImageRgbaBytes& base);

/** The first one's saturation, mixed into the destination by the second one's alpha. */
void blendHslColor (SxImageRgbaBytes& dest, const SxImageRgbaBytes& hues, const SxImageRgbaBytes& base);

/** The same with the second one's saturation. */
void blendHslHue (SxImageRgbaBytes& dest, const SxImageRgbaBytes& hues, const SxImageRgbaBytes& base);

// Mixed into the destination by the alpha of the colour, of the sum, and of the source.
void blendScreenColour (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, SxRgbaPixel colour);
void blendAddByAlpha (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source);
void blendLinearBurn (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source);

// These replace the destination and take the base's alpha.
void blendSoftDodge (SxImageRgbaBytes& dest, const SxImageRgbaBytes& light, const SxImageRgbaBytes& base);
void blendReflect (SxImageRgbaBytes& dest, const SxImageRgbaBytes& light, const SxImageRgbaBytes& base);

/** Linear light, overlay and screen, one after the other, with the source's grey. */
void blendGreyLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                     float strength);

/** The map darkens below middle grey and lightens above, the strength adds a second pass; it gives its alpha. */
void blendLightMap (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& lightMap,
                    float strength);

// The mask is the other operand.
void colorBurnThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                           float strength, const SxRect* rect = nullptr);
void multiplyByMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                     float strength);

/** The weights may be null; where they are 0 the destination stays. */
void multiplyByMaskWeighted (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                             const SxImageAlphaByte* weights, float strength);

// The mask says how much of the blend is mixed into the destination.
void multiplyColourThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                                SxRgbaPixel colour);
void multiplyThroughMaskWithStrength (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base,
                                      const SxImageRgbaBytes& source, const SxImageAlphaByte& mask, float strength,
                                      const SxRect* rect = nullptr);

// Overlays that are laid over the destination. The first one stretches a source of another size.
void blendOverlayWithStrength (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                               float strength, const SxRect* rect = nullptr);
void blendOverlayThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                              const SxImageAlphaByte& mask, const SxRect* rect = nullptr);
void blendOverlayColourThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageAlphaByte& mask,
                                    SxRgbaPixel colour, const SxRect* rect = nullptr);

// Light from the source: mixed into the destination by the source's alpha, which then shows over the base through the
// mask.
void blendLinearLightThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                  const SxImageAlphaByte& mask);
void blendGreyLinearLightLuminosityThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base,
                                                const SxImageRgbaBytes& source, const SxImageAlphaByte& mask);
void blendGreyBurnThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                               const SxImageAlphaByte& mask);
void blendGreyDodgeThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                                const SxImageAlphaByte& mask);
void blendOverlayByLuminanceThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base,
                                         const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                         const SxRect* rect = nullptr);

// Single pixels. The first two lay their result over the destination.
void hardLightPixelOver (SxRgbaPixel& dest, SxRgbaPixel source, SxRgbaPixel base);
void overlayPixelWithValue (SxRgbaPixel& dest, SxRgbaPixel base, uint8 value);
void dodgePixelByColour (SxRgbaPixel& out, SxRgbaPixel in, SxRgbaPixel colour);
void dodgePixelByValue (SxRgbaPixel& out, SxRgbaPixel in, uint8 value);

// Masks
void screenMask (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source);
void hardLightMask (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source);
void multiplyMask (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source);
void overlayMask (SxImageAlphaByte& dest, const SxImageAlphaByte& base, const SxImageAlphaByte& source,
                  const SxRect* rect = nullptr);
