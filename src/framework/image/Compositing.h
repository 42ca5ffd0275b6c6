#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// Laying pictures and colours over a picture. Both are indexed at the same (x, y); a rectangle that is left out means
// the whole destination, and one that is given has to lie inside all of them. Opacities run from 0 to 1.

/** Lays one pixel over another. */
void blendPixelOver (SxRgbaPixel& dest, SxRgbaPixel source);

void compositeOver (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect* rect = nullptr);

/** The source's colours have already been multiplied by its alpha. */
void compositeOverPremultipliedSource (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source,
                                       const SxRect* rect = nullptr);

void compositeOverWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, float opacity,
                               const SxRect* rect = nullptr);

/** Puts the other picture underneath: the destination's old pixels end up on top of it. */
void compositeUnderWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& under, float opacity,
                                const SxRect* rect = nullptr);

void compositeThroughMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                           const SxRect* rect = nullptr);

void compositeThroughInvertedMask (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxImageAlphaByte& mask,
                                   const SxRect* rect = nullptr);

/** Here the rectangle is clipped to the source, which is also the default. */
void compositeThroughMaskWithOpacity (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source,
                                      const SxImageAlphaByte& mask, float opacity, const SxRect* rect = nullptr);

void fillColourThroughMask (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask,
                            const SxRect* rect = nullptr);

/** Mask pixel (x, y) colours (x + dx, y + dy); the rectangle is in mask coordinates. */
void fillColourThroughMaskAt (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask, int dx, int dy,
                              const SxRect* rect = nullptr);

void fillColourThroughInvertedMask (SxImageRgbaBytes& dest, SxRgbaPixel colour, const SxImageAlphaByte& mask);
