#pragma once

#include "framework/core/OpenCv.h"

#include <vector>

/** The colours that describe an area of a picture best, at most 64, in CIELAB with L from 0 to 100.
    @param lab   8-bit CIELAB as OpenCV makes it
    @param area  8-bit, not 0 for the pixels that count */
std::vector<cv::Point3f> findRegionPalette (const cv::Mat& lab, const cv::Mat& area);

inline cv::Point3f toLabColour (const cv::Vec3b& stored)
{
    return { (float) stored[0] * 100.0f / 255.0f, (float) stored[1] - 128.0f, (float) stored[2] - 128.0f };
}

inline float distanceBetween (const cv::Point3f& a, const cv::Point3f& b)
{
    const auto d = a - b;
    return d.x * d.x + d.y * d.y + d.z * d.z;
}
