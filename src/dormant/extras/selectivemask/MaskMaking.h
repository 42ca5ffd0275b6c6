#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** A fingerprint of the size and of 64 x 64 colours, never negative; 0 without pixels. */
int computeSourceStamp (const SxImageRgbaBytes* picture);

// 255 along the picture's edges, or where it is rich in detail, and 0 elsewhere. A mask of another size stays as it is.
void makeEdgeMask (const SxImageRgbaBytes* picture, SxImageAlphaByte* mask);
void makeDetailMask (const SxImageRgbaBytes* picture, SxImageAlphaByte* mask);

/** Sets the bytes under the brush's dab to the value, without blending and without the dab's faint rim. */
void stampDabValue (SxImageAlphaByte& mask, const SxPoint& point, uint8 value, SxBrush& brush);
