#pragma once

#include "dormant/effects/records/SxLight.h"

// What the rasters' bump lighting is made of.

/** A white light. Azimuth 0 is the top; the elevation rises by a quarter of the degrees given. */
SxLight makeBumpLight (float azimuthDegrees, float elevationDegrees);

/** The z of a normal whose x and y are differences of three bytes each, on a bump map with that sizeScale. */
float bumpNormalHeight (float pixelScale, float depth);

/** Lightens or darkens by how much more or less the normal faces the light than a flat surface does. */
void bumpLightPixel (SxRgbaPixel&, const float normal[3], float strength, const SxLight&, float ambient,
                     float highlight);
