#pragma once

#include "dormant/extras/stylized/StylizedPalette.h"
#include "engine/vectorize/RegionSimplification.h"

/** Repaints a picture like a poster, in few colours. The picture is analysed into regions or into the cells of a colour
    cube, these are merged into groups, and every pixel moves towards the colour of its group.

    Pictures are 8-bit red, green, blue, alpha; a mask is empty or 8-bit, of any size. Anything else gives an empty
    output. */
namespace StylizedRenderer
{
struct Settings
{
    int colourCount = 8; // used from 8 to 65
    bool regionMode = true;
    float smoothing = 0.5f, detail = 0.7f; // of the regions, 0 to 1
    uint32 seed = unshuffledSeed;
    PaletteSettings palette;
    bool maskScalesStrength = true;
};

struct Analysis
{
    bool hasRegions = false;             // else the cells of the cube
    std::vector<int> cellLookup;         // for each cell its statistics, -1 where the picture has no such colour
    RegionSimplification simplification; // of the regions
    RegionStatisticsResult statistics;
};

struct Output
{
    cv::Mat image; // empty after a failure
    std::shared_ptr<const Analysis> analysis;

    // In region mode only
    cv::Mat labels;
    int regionCount = 0;
    std::vector<Rgb> regionColours;
    std::vector<uint8> regionFlags; // 1 inside the mask

    std::shared_ptr<const RegionColorGrouping::Result> grouping;
    String message; // why it failed
};

/** @param previous  an output for the same picture, mask, smoothing and detail, whose analysis and grouping are used
                     again where they fit; or null */
Output render (const cv::Mat& image, const cv::Mat& mask, const Settings&, const Output* previous);
Output renderColorCube (const cv::Mat& image, const cv::Mat& mask, const Settings&, const Output* previous);

Output renderWithDefaults (const cv::Mat& image, float smoothing, float detail, int colourCount, float strength,
                           uint32 mode);

std::shared_ptr<const Analysis> analyzeColorCube (const cv::Mat& image);
} // namespace StylizedRenderer
