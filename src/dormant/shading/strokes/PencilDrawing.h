#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// Draws a picture in pencil onto a destination, which may be the same. The paper may be null; the stronger its texture,
// the more of the strokes it takes. Densities are percentages.

/** Hatching of about so many strokes, and the contours at a density of the same number, in the picture's colours. */
void drawPencilSketch (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int count, int contourSeed,
                       float hatchLength, float hatchVariation, float diameter, float baseAngle, float textureStrength,
                       const SxImageAlphaByte* paper, float paperScale);

void drawPencilContours (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int density, int seed, float diameter,
                         float textureStrength, const SxImageAlphaByte* paper, float paperScale);

/** The edges, in one colour. */
void drawPencilOutlines (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int density, int seed, float diameter,
                         float textureStrength, const SxImageAlphaByte* paper, float paperScale, SxRgbaPixel colour,
                         float detail);
