#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// The look of paint on paper. The seed picks two of a family's four textures and their mixture; a picture stays as it
// is when one is missing. Depths run from 0 to 1, and a zoom below 1 enlarges the textures' top left part.

void applyReliefTextures (SxImageRgbaBytes&, int seed, float depth, const String& packGroup, const String& namePrefix,
                          float zoom);

/** Brush marks, with the picture's dark parts standing out; more so when the marks are light. */
void applyGouacheLook (SxImageRgbaBytes&, int seed, float depth, float depthFactor, const String& packGroup,
                       bool lightMarks, float zoom);

void applyRealismLook (SxImageRgbaBytes&, int seed, float depth, float depthFactor, const String& packGroup);

/** Makes opaque washes in the kernel's shape, worked out at 1500 pixels when the size is limited, and returns the edges
    where pigment gathers. */
SxRef<SxImageAlphaByte> applyWatercolorWash (SxImageRgbaBytes&, const SxImageAlphaByte& kernel, float edgeSoftness,
                                             float wetness, float edgeWidth, float scatter, bool limitSize);

/** The last grain is kept, and seed and scale count only when the size changes. Any thread may ask. */
void makePaperGrain (SxImageAlphaByte& mask, int seed, float scale);

/** Fills the mask with the tooth of paper; the count moves it by whole textures of the unscaled size. */
void applyGrainTexture (SxImageAlphaByte& mask, int offsetCount, float scale);
