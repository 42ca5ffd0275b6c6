#pragma once

#include "framework/image/SxImageRgbaFloat.h"

// Single colours from one space into another: first the three results, then the three components, in the order of the
// name. Red, green and blue are sRGB from 0 to 1, hues are degrees, L* runs from 0 to 100, and XYZ is relative to D65
// with Y = 1 for white.

using ColourConversion = void (float* out1, float* out2, float* out3, float in1, float in2, float in3);

// Luma and chroma
ColourConversion rgbToYuv, yuvToRgb;
ColourConversion rgbToYCbCr, yCbCrToRgb;         // studio range: 16 to 235, and 16 to 240
ColourConversion rgbToJpegYCbCr, jpegYCbCrToRgb; // 0 to 1, chroma around 0.5
ColourConversion rgbToYPbPr, yPbPrToRgb;
ColourConversion rgbToYDbDr, yDbDrToRgb;
ColourConversion rgbToYiq, yiqToRgb;

// Hue and saturation
ColourConversion rgbToHsv, hsvToRgb;
ColourConversion rgbToHsl, hslToRgb;
ColourConversion rgbToHsi, hsiToRgb;

// CIE. A colour that needs a negative share of red, green or blue gets white added.
ColourConversion rgbToXyz, xyzToRgb;
ColourConversion xyzToLab, labToXyz, rgbToLab, labToRgb;
ColourConversion xyzToLuv, luvToXyz, rgbToLuv, luvToRgb;
ColourConversion xyzToLch, lchToXyz, rgbToLch, lchToRgb;
ColourConversion xyzToCat02Lms, cat02LmsToXyz, rgbToCat02Lms, cat02LmsToRgb;

/** Writes L*, a* and b* into the three colours and leaves alpha alone. */
void colourToLab (SxRgbaPixel colour, SxRgbaFloatPixel& lab);

/** Brings a chromaticity at a level from 0 to 255 into what sRGB can show: by lowering the level, or with adjust set by
    moving the colour towards white. Only then the result is not 0: the levels that the colour had too many. */
int clampChromaticityToGamut (float& x, float& y, int& level, bool adjust);
