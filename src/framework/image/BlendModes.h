#pragma once

#include "framework/image/SxImageRgbaBytes.h"

// Blend modes of layers. Each mixes the colours of source and base, lets the base's alpha decide how much of the
// mixture shows, and lays the result over the base with the source's alpha. The destination may be the base or the
// source. Pixels outside a raster count as transparent black.

/** The numbers that documents store. */
enum class CompositeMode
{
    normal,
    darken,
    multiply,
    colorBurn,
    lighten,
    screen,
    colorDodge,
    overlay,
    softLight,
    hardLight,
    vividLight,
    linearLight
};

/** Blends the source into the destination; normal lays it over, vividLight changes nothing. */
void blendWithMode (CompositeMode, SxImageRgbaBytes& dest, const SxImageRgbaBytes& source);

void blendDarken (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source);
void blendScreen (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source);
void blendColorDodge (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source);
void blendLinearLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source);

// The strength has no effect on these two.
void blendColorBurn (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                     float strength);
void blendHardLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                     float strength);

/** Moves the destination towards the lighter of base and source by the source's alpha; its own alpha stays. */
void blendLighten (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                   float strength);

// A rectangle that is left out means the whole base.
void blendMultiply (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                    const SxRect* area = nullptr);
void blendSoftLight (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                     const SxRect* area = nullptr);

/** A source of another size is stretched over the base. */
void blendOverlay (SxImageRgbaBytes& dest, const SxImageRgbaBytes& base, const SxImageRgbaBytes& source,
                   const SxRect* area = nullptr);

// Move the pixel towards a dodged or burnt by b, as far as b's alpha says.
void computeDodgePixel (SxRgbaPixel& pixel, SxRgbaPixel a, SxRgbaPixel b);
void computeBurnPixel (SxRgbaPixel& pixel, SxRgbaPixel a, SxRgbaPixel b);
