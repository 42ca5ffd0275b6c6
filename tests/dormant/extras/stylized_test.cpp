#include "dormant/extras/stylized/StylizedRenderer.h"

#include <gtest/gtest.h>

using namespace StylizedRenderer;

namespace
{
/** Twenty grainy patches, and one transparent pixel at the origin. */
cv::Mat makePicture (int width = 100)
{
    cv::Mat picture (80, width, CV_8UC4);
    Random random (3);

    for (int y = 0; y < picture.rows; ++y)
    {
        for (int x = 0; x < width; ++x)
        {
            const int column = x * 5 / width, row = y / 20;
            picture.at<cv::Vec4b> (y, x) = cv::Vec4i (column * 55 + random.nextInt (9), row * 70,
                                                      (column + row) % 2 * 150 + 20, x + y == 0 ? 0 : 200);
        }
    }

    return picture;
}

bool areEqual (const cv::Mat& a, const cv::Mat& b) { return cv::norm (a, b, cv::NORM_INF) == 0; }

size_t countColours (const cv::Mat& picture)
{
    std::set<Rgb> colours;

    for (auto& pixel : cv::Mat_<cv::Vec4b> (picture))
        if (pixel[3] != 0)
            colours.insert ({ pixel[0], pixel[1], pixel[2] });

    return colours.size();
}

struct StylizedModes : testing::TestWithParam<bool>
{
    StylizedModes() { settings.regionMode = GetParam(); }

    const cv::Mat picture = makePicture();
    Settings settings;
};
} // namespace

INSTANTIATE_TEST_SUITE_P (RegionsOrCube, StylizedModes, testing::Bool());

TEST_P (StylizedModes, PaintInFewColoursAsStronglyAsAsked)
{
    settings.colourCount = 3;
    settings.palette.strength = NAN;
    const auto full = render (picture, {}, settings, nullptr);
    EXPECT_EQ (countColours (full.image), 8u);
    EXPECT_EQ (full.image.at<cv::Vec4b> (0, 0), picture.at<cv::Vec4b> (0, 0));
    EXPECT_EQ (full.image.at<cv::Vec4b> (9, 9)[3], 200);
    EXPECT_EQ (full.regionFlags, std::vector<uint8> ((size_t) full.regionCount, 1));
    EXPECT_EQ (full.regionCount >= 20, GetParam());

    settings.colourCount = 100;
    settings.palette.strength = 0;
    const auto none = render (picture, {}, settings, &full);
    EXPECT_TRUE (areEqual (none.image, picture));
    EXPECT_TRUE (none.analysis == full.analysis && none.grouping->colorCount == 65);
}

TEST_P (StylizedModes, AMaskOfAnySizeScalesTheStrength)
{
    const cv::Mat mask = (cv::Mat_<uint8> (1, 4) << 0, 0, 51, 51);
    settings.palette = { { { 250, 250, 250 } }, customPalette, 0.5f };

    const auto masked = render (picture, mask, settings, nullptr).image;
    EXPECT_TRUE (areEqual (masked.colRange (0, 37), picture.colRange (0, 37)));
    EXPECT_EQ (masked.at<cv::Vec4b> (5, 90)[1], 25);

    settings.maskScalesStrength = false;
    EXPECT_EQ (render (picture, mask, settings, nullptr).image.at<cv::Vec4b> (5, 5)[1], 125);
}

TEST_P (StylizedModes, ReusedWorkGivesTheSamePicture)
{
    const auto wide = makePicture (1100); // beyond the size at which regions are found
    const auto first = render (wide, {}, settings, nullptr);

    settings.palette.mode = shuffledPainterly;
    settings.seed = 5;
    const auto second = render (wide, {}, settings, &first);
    EXPECT_TRUE (second.analysis == first.analysis && second.grouping == first.grouping);
    EXPECT_TRUE (areEqual (second.image, render (wide, {}, settings, nullptr).image));
    EXPECT_FALSE (areEqual (second.image, first.image));

    const cv::Mat unseen (3, 3, CV_8UC4, cv::Scalar (255, 255, 255, 255));
    EXPECT_FALSE (areEqual (render (unseen, {}, settings, &first).image, unseen));

    settings.regionMode = ! settings.regionMode;
    EXPECT_NE (render (picture, {}, settings, &first).analysis, first.analysis);
}

TEST_P (StylizedModes, RefuseOtherKindsOfMatrixAndLeaveAnEmptyPicture)
{
    EXPECT_TRUE (render ({}, {}, settings, nullptr).image.empty());
    EXPECT_TRUE (render (cv::Mat::zeros (4, 4, CV_8UC3), {}, settings, nullptr).image.empty());
    EXPECT_TRUE (render (picture, picture, settings, nullptr).image.empty());

    const cv::Mat clear (4, 4, CV_8UC4, cv::Scalar (9, 8, 7, 0));
    EXPECT_TRUE (areEqual (render (clear, {}, settings, nullptr).image, clear));
}

// The expected values were worked out by a separate script.
TEST (StylizedPalette, ModesGiveTheirColours)
{
    const auto five = defaultPalette();
    const auto pick = [&] (std::vector<size_t> indices)
    {
        std::vector<Rgb> colours;

        for (auto index : indices)
            colours.push_back (five[index]);

        return colours;
    };

    RegionColorGrouping::Result groups { five, { 0, 1, 2, 3, 4, -1 } };
    const auto build = [&] (uint32 mode, uint32 seed, std::vector<Rgb> custom = {}) {
        return buildRegionColors ({ custom, mode, 1 }, (int) groups.regionColors.size(), groups, seed).colours;
    };

    EXPECT_EQ (build (groupColours, 1), pick ({ 0, 1, 2, 3, 4, 0 }));
    EXPECT_EQ (build (groupColours, 7), pick ({ 1, 2, 3, 0, 4, 0 }));
    EXPECT_EQ (build (99, 7), pick ({ 0, 1, 2, 3, 4, 0 }));
    EXPECT_EQ (build (customPalette, 1), pick ({ 0, 1, 2, 3, 4, 0 }));
    EXPECT_EQ (build (customPalette, 7), pick ({ 3, 1, 3, 1, 3, 0 }));

    std::vector<Rgb> many (27, five[4]);
    many.push_back (five[0]);
    EXPECT_EQ (build (customPalette, 1, many)[0], five[4]);

    groups = { { { 200, 120, 90 }, { 40, 44, 50 }, { 150, 150, 150 }, { 60, 140, 70 } }, { 0, 1, 2, 3 } };
    EXPECT_EQ (build (saturated, 7),
               (std::vector<Rgb> { { 200, 55, 0 }, { 20, 32, 50 }, { 150, 150, 150 }, { 0, 140, 18 } }));
    EXPECT_EQ (build (painterly, 7),
               (std::vector<Rgb> { { 218, 53, 12 }, { 17, 22, 43 }, { 164, 162, 157 }, { 7, 152, 75 } }));
    EXPECT_EQ (build (boldPainterly, 7),
               (std::vector<Rgb> { { 239, 0, 0 }, { 27, 45, 136 }, { 217, 206, 184 }, { 0, 210, 97 } }));

    EXPECT_FLOAT_EQ (mapPaletteHue (-10), -7);
    EXPECT_FLOAT_EQ (mapPaletteHue (400), 400);
    EXPECT_EQ (countColours (renderWithDefaults (makePicture(), 0.5f, 0.7f, 12, 1, groupColours).image), 12u);
}
