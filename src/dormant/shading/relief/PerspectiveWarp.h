#pragma once

#include "dormant/shading/relief/SxMaterial.h"

// Magnifies the raised parts of a picture, as if it were seen from close above a centre. The material's bulge says how
// much.

/** About the plane's centre, at the prepared material's pixel scale. */
void warpImageByMaterialBulge (SxImageRgbaBytes& image, const SxFloatPlane& heights, const SxMaterial&);

/** At the picture's own pixel scale. */
void warpImageAround (SxImageRgbaBytes& image, const SxFloatPlane& heights, const SxMaterial&, const SxPoint& centre);

/** The same inside a band, from an unwarped source. */
void warpImageRows (const SxImageRgbaBytes& source, SxImageRgbaBytes& image, const SxFloatPlane& heights,
                    const SxMaterial&, const SxPoint& centre, const SxRect& band);
