#pragma once

#include "dormant/effects/support/Plane.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** For each pixel the number of its superpixel, or -1. */
using LabelPlane = Plane<int>;

// These two paint pixels without a label black, and keep the alpha.
void paintLabelMeans (const LabelPlane&, SxImageRgbaBytes& picture);
void paintRandomLabelColours (const LabelPlane&, SxImageRgbaBytes& picture);

/** From 0, in the order in which the labels first appear. */
void relabelConsecutive (LabelPlane&);

int countDistinctLabels (const LabelPlane&);

/** A copy in which the pixels on both sides of each border have that colour, and alpha 0. */
SxRef<SxImageRgbaBytes> outlineSuperpixels (const LabelPlane&, const SxImageRgbaBytes& picture,
                                            const std::array<int, 3>& blueGreenRed);

/** As the eye sees it, from 0 to 1. */
float perceivedBrightness (SxRgbaPixel);
bool isBrighter (SxRgbaPixel a, SxRgbaPixel b);

/** The first value, then the step to each further one. */
std::vector<float> firstDifferences (std::vector<float> values);

/** Those inside that size, the four nearest first. The point has x in its low 16 bits and y in the high ones. */
std::vector<Point<uint16>> neighbours8 (uint32 point, int width, int height);

/** Of the bytes that are not 0; (0, 0) when there are none. */
void maskCentroid (const SxImageAlphaByte& mask, int& x, int& y);

/** Continues a checksum; null bytes give the 1 to start from. With nonZero, a 0 comes back as 0xFFFFFFFF. */
uint32 adler32Checked (uint32 start, const uint8* bytes, size_t length, bool nonZero);
