#pragma once

#include "framework/image/SxImageRgbaBytes.h"

// Lifting shadows and softening highlights: a pixel's lightness is overlaid with the opposite of the picture's own, as
// far as its surroundings are dark or light. Strengths run from 0 to 1; a saturation factor of 1 changes nothing.

SxRgbaPixel shadowLiftPixel (SxRgbaPixel pixel, uint8 darkness, uint8 surroundings, float strength,
                             float saturationFactor);

/** The same on each colour instead of the lightness. */
SxRgbaPixel shadowLiftOverlayPixel (SxRgbaPixel pixel, uint8 darkness, uint8 surroundings, float strength);

SxRgbaPixel highlightSoftenPixel (SxRgbaPixel pixel, uint8 lightness, uint8 surroundings, float strength,
                                  float saturationFactor);

/** More contrast, the further the level lies from middle grey. */
SxRgbaPixel contrastBoostPixel (SxRgbaPixel pixel, uint8 level, float strength);

/** With the middle tones raised a little first. */
void balanceToneWithLevels (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float shadowStrength,
                            float highlightStrength, float saturationFactor);

/** The same, then with more contrast in the middle tones and deeper blacks. */
void balanceToneWithMaskedLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float shadowStrength,
                                 float highlightStrength, float saturationFactor);

/** Soft light from the picture's own blurred negative. */
void glowBySoftLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source);
