#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

// The rasters as CImg's planar images and back: one plane for a mask; red, green and blue for a picture, whose alpha
// stays where it is. Floats run from 0 to 1. CImg.h is slow to compile: only CImgBridge.cpp includes it.

namespace cimg_library
{
template <typename T>
struct CImg;
}

using CImgBytes = cimg_library::CImg<uint8>;
using CImgFloats = cimg_library::CImg<float>;

CImgBytes cimgFromMask (const SxImageAlphaByte&);
CImgBytes cimgFromRgb (const SxImageRgbaBytes&);
CImgFloats cimgFloatFromMask (const SxImageAlphaByte&);
CImgFloats cimgFloatFromRgb (const SxImageRgbaBytes&);

// The raster has the image's size.
void cimgToMask (const CImgBytes&, SxImageAlphaByte&);
void cimgToRgb (const CImgBytes&, SxImageRgbaBytes&);
void cimgFloatToMask (const CImgFloats&, SxImageAlphaByte&);
void cimgFloatToRgb (const CImgFloats&, SxImageRgbaBytes&);
void cimgFloatToRgbOpaque (const CImgFloats&, SxImageRgbaBytes&);

/** Replaces each plane, blurred by sigma, by the length of its gradient to that power. */
void gradientMagnitudeInPlace (CImgFloats& image, float sigma, float power, bool normalise);
