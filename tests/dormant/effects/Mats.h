#pragma once

#include "Rasters.h"

#include "dormant/effects/support/Plane.h"
#include "framework/core/OpenCv.h"

// The rasters as OpenCV's matrices, sharing their pixels.

inline cv::Mat matOf (const SxImageRgbaBytes& image) { return { image.height, image.width, CV_8UC4, image.pixels }; }
inline cv::Mat matOf (const SxImageAlphaByte& mask) { return { mask.height, mask.width, CV_8U, mask.pixels }; }

template <class Value>
cv::Mat matOf (const Plane<Value>& plane)
{
    return { plane.height, plane.width, cv::traits::Type<Value>::value, plane.pixels };
}

inline cv::Mat doublesOf (const cv::Mat& mat)
{
    cv::Mat doubles;
    mat.convertTo (doubles, CV_64F);
    return doubles;
}

inline double largestGap (const cv::Mat& a, const cv::Mat& b)
{
    return cv::norm (doublesOf (a), doublesOf (b), cv::NORM_INF);
}

inline double meanGap (const cv::Mat& a, const cv::Mat& b)
{
    return cv::norm (doublesOf (a), doublesOf (b), cv::NORM_L1) / (double) a.total() / a.channels();
}
