#pragma once

#include "framework/core/OpenCv.h"
#include "framework/core/toolkit.h"

/** A colour region of a picture, measured on the full picture. Colours are CIELAB with L from 0 to 100. */
struct RegionStatistics
{
    double weight = 0; // opaque area in pixels
    double meanL = 0, meanA = 0, meanB = 0;

    // The region's pixel that comes nearest to the mean.
    std::array<uint8, 3> sampleRgb {};
    double sampleL = 0, sampleA = 0, sampleB = 0;

    int partition = 0;

    bool isPopulated() const { return weight != 0; }
    cv::Point3d getMean() const { return { meanL, meanA, meanB }; }
    cv::Point3d getSample() const { return { sampleL, sampleA, sampleB }; }
};

struct RegionStatisticsResult
{
    std::vector<RegionStatistics> regions;
    String error;
};

/** @param picture     8-bit red, green, blue, alpha
    @param labels      the region of every pixel or -1, 32-bit; may be smaller than the picture
    @param partitions  empty, or one number for each region: regions of different partitions never share a colour */
RegionStatisticsResult computeRegionStatistics (const cv::Mat& picture, const cv::Mat& labels, int numRegions,
                                                const std::vector<int>& partitions = {});

/** Finds a few colours for many regions. */
struct RegionColorGrouping
{
    struct Result
    {
        std::vector<std::array<uint8, 3>> palette; // colours that occur in the picture
        std::vector<int> regionColors;             // for each region, -1 for none
        std::vector<std::vector<int>> colorRegions;
        std::vector<int> colorPartitions;
        int colorCount = 0; // as asked for; there can be fewer
        String error;
    };

    static Result group (const RegionStatisticsResult&, int colorCount);
};
