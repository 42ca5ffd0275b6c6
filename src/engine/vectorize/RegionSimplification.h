#pragma once

#include "framework/core/OpenCv.h"
#include "framework/core/toolkit.h"

struct RegionSimplificationSettings
{
    float strength = 0.5f;      // 0 to 1: smoothing, and how large a region has to be
    float colorFidelity = 0.7f; // 0 to 1: how far differences in colour survive that
};

/** A connected area of nearly even colour. */
struct SimplifiedRegion
{
    int area = 0;
    int part = 1;                          // 0 outside the mask
    float meanL = 0, meanA = 0, meanB = 0; // CIELAB with L from 0 to 100
    float meanLuma = 0;                    // 0 to 255

    cv::Point3f getMean() const { return { meanL, meanA, meanB }; }
};

/** Where a row or column of a larger picture falls in a smaller one. */
struct SampleCoordinate
{
    int lower = 0, upper = 0, nearest = 0;
    float fraction = 0, position = 0;
};

SampleCoordinate resampleCoordinate (int index, int sourceSize, int targetSize);

/** A picture cut into regions large enough to trace, at a working size of at most 1024 pixels. With a mask the parts
   inside (1) and outside (0) have regions of their own; without one everything is part 1. */
struct RegionSimplification
{
    cv::Mat workingImage;  // red, green, blue; holes filled from around them
    cv::Mat smoothedImage; // likewise
    cv::Mat labels;        // 32-bit region index, -1 where the picture is transparent
    cv::Mat mask;
    std::array<cv::Mat, 2> partLabels; // for each part the nearest of its regions, everywhere; empty for a part without
    std::vector<SimplifiedRegion> regions;
    String error;

    /** The region that a pixel of a picture of any size belongs to, -1 for none.
        @param refine  look around for the region that fits the pixel's colour best */
    int regionAt (const cv::Vec4b& pixel, const SampleCoordinate& column, const SampleCoordinate& row, bool refine,
                  int part) const;
};

/** @param picture  8-bit red, green, blue, alpha
    @param mask     empty, or 8-bit, 128 and more being inside */
RegionSimplification simplifyRegions (const cv::Mat& picture, const cv::Mat& mask, const RegionSimplificationSettings&);

/** The first of the nearest colours; 0 for an empty list. */
int findNearestPoint3Index (const cv::Point3f& colour, const std::vector<cv::Point3f>& colours);

/** From 0 to 1; the default for what is no number. */
float clampUnit (float value, float defaultValue);
