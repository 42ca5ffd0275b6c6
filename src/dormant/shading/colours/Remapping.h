#pragma once

#include "dormant/effects/quantiser/QuantPalette.h"
#include "dormant/shading/colours/QuantRecords.h"

// From a picture and a palette of 1 to 256 entries to indices.

constexpr int remapDone = 0, remapOutOfMemory = 17;

/** Fills the whole result, rounds the palette to it, and uses the picture's dither map up. */
int remapImage (QuantPalette&, QuantImage&, QuantRemapResult&, const QuantOptions&);

// Its steps, which find indices of the picture's size in the result.

/** Also moves each entry to the mean of its pixels. Returns the mean difference before that. */
double remapNearest (const QuantImage&, QuantRemapResult&, QuantPalette&, float opaqueLimit);

/** Error diffusion, to and fro, and the same every time.
    @param ditherMap         null, or the share of the error that each pixel takes
    @param usePreviousRemap  a pixel keeps its index while that is near enough
    @param maxDitherError    larger errors are damped */
void remapFloydSteinberg (const QuantImage&, QuantRemapResult&, const QuantPalette&, float opaqueLimit,
                          const SxFloatPlane* ditherMap, bool usePreviousRemap, float maxDitherError);

/** The entries as bytes; they themselves become just what those bytes stand for. */
void storeBytePalette (QuantRemapResult&, QuantPalette&);

/** Lowers the map where runs of one index are short, since such areas need little dither. */
void weightDitherMap (const QuantRemapResult&, SxFloatPlane& map);
