#pragma once

#include "dormant/shading/relief/SxShading.h"

// The steps of casting shadows, for those who blur them or find them elsewhere. A shadow mask is 255 in the shadow.

/** Where a relief that is solid below its surface hides the light, at the plane's size. */
SxRef<SxImageAlphaByte> findSolidShadows (const SxShading&, int lightIndex, const SxFloatPlane& heights,
                                          float strength);

void scaleShadows (SxImageAlphaByte& shadows, int width, int height);

/** Lays the light's shadow colour over the image through the shadows, whose corner lies at (left, top), and through
    the mask, which may be null. */
void paintShadows (SxImageRgbaBytes&, const SxImageAlphaByte& shadows, const SxImageAlphaByte* mask, const SxLight&,
                   int left = 0, int top = 0);
