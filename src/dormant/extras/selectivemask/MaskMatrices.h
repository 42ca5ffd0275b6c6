#pragma once

#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

namespace cv
{
class Mat;
}

// Between the rasters and OpenCV's matrices. A matrix that is written gets the raster's size; a raster that is written
// has to have the matrix's.

// The bytes of a hint mask; any other value is no hint.
constexpr uint8 foregroundHint = 255, backgroundHint = 128;

void rgbaToBgrMat (const SxImageRgbaBytes& picture, cv::Mat& colours);
void bgrMatToRgba (const cv::Mat& colours, SxImageRgbaBytes& picture); // opaque
void maskToMat (const SxImageAlphaByte& mask, cv::Mat& bytes);
void matToMask (const cv::Mat& bytes, SxImageAlphaByte& mask);

/** Hints are certain. The rest is probably background, or foreground where the curve mask, which may be null, has 128
    or more. */
void hintsAndCurvesToGrabCutLabels (const SxImageAlphaByte& hints, const SxImageAlphaByte* curveMask, cv::Mat& labels);
void hintsToGrabCutLabels (const SxImageAlphaByte& hints, cv::Mat& labels);

void grabCutLabelsToMask (const cv::Mat& labels, SxImageAlphaByte& mask);
void grabCutLabelsToHints (const cv::Mat& labels, SxImageAlphaByte& hints);
