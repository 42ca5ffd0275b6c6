#include "engine/sheetbuild/SheetBuilder.h"
#include "engine/sheetbuild/SupportModes.h"
#include "support/TestLog.h"

#include <gtest/gtest.h>

// Sheets of 200 x 100 mm with an opening in which the artwork lies.

namespace
{
KelvaneSheetResult build (std::initializer_list<Rectangle<float>> artwork, const KelvaneBridgeList& drawn = {})
{
    std::vector<KelvaneSheetShape> shapes (1);
    shapes[0].outline.addRectangle (10, 10, 180, 80);
    shapes[0].subtract = true;

    for (auto box : artwork)
        shapes.emplace_back().outline.addRectangle (box);

    KelvaneTextSheet settings;
    settings.supportPattern = SupportPattern::strong;
    settings.bridges = drawn;
    return buildSheetGeometry (shapes, true, 200, 100, settings);
}

/** Of the bars from the artwork in that box to the frame. */
int countBarsOf (const KelvaneSheetResult& result, Rectangle<float> box)
{
    const auto leads = [&] (Point<float> from, Point<float> to)
    { return box.contains (from) && ! Rectangle<float> (10, 10, 180, 80).contains (to); };

    return (int) std::count_if (result.solvedBridges.begin(), result.solvedBridges.end(),
                                [&] (auto& bar)
                                {
                                    const Point<float> a (bar.x1 * 200, bar.y1 * 100), b (bar.x2 * 200, bar.y2 * 100);
                                    return leads (a, b) || leads (b, a);
                                });
}
} // namespace

TEST (StrongPlanner, holdsALargePartThatHangsOnAThinStalkByItself)
{
    // The stalk of 100 x 1 mm is more than a quarter of the outline. A part stands alone from 30 mm on.
    const Rectangle<float> trunk (14, 30, 35, 40), stalk (49, 49.5f, 100, 1);

    for (const float side : { 34.0f, 20.0f })
    {
        const TestLog log ("KELVANE_BRIDGE_DEBUG", "on");
        const Rectangle<float> leaf (149, 50 - side / 2, side, side);
        const auto result = build ({ trunk, stalk, leaf });
        EXPECT_EQ (result.pieces, 1);
        EXPECT_GT (countBarsOf (result, trunk), 0);
        EXPECT_EQ (log.count (side > 30 ? "Strong debug: 2 pieces, 3 regions" : "Strong debug: 2 pieces, 2 regions"), 1)
            << log.getText();
        EXPECT_EQ (log.count ("  piece 1 peninsula at 14?.?,33.0 span 34.? stands on its own"), side > 30 ? 1 : 0);
        EXPECT_TRUE (side < 30 || countBarsOf (result, leaf) > 0);
    }
}

TEST (StrongPlanner, plansAfterTheDrawnBridges)
{
    // Two islands, of which a drawn bridge holds the left one to the frame; the other one is 4 mm beside it.
    const TestLog log ("KELVANE_BRIDGE_DEBUG", "on");
    const auto both = build ({ { 40, 40, 20, 20 }, { 64, 40, 20, 20 } }, { { 0.025f, 0.5f, 0.22f, 0.5f } });
    EXPECT_EQ (both.pieces, 1);
    EXPECT_EQ (log.count ("Strong debug: 2 pieces, *"), 1); // the frame with the left one, and the other

    // A drawn bridge between two islands holds neither of them, whatever the stations take it for.
    const auto joined = build ({ { 40, 40, 20, 20 }, { 64, 40, 20, 20 } }, { { 0.297f, 0.5f, 0.323f, 0.5f } });
    EXPECT_GT (log.count ("    station region 1 window * held by bar -1"), 0) << log.getText();
    EXPECT_EQ (joined.pieces, 1);
    EXPECT_GT (countBarsOf (joined, { 40, 40, 44, 20 }), 0);
}

TEST (StrongPlanner, explainsItselfWithoutChangingItsPlan)
{
    const Rectangle<float> island (14, 40, 20, 20);
    const auto plain = build ({ island });
    const auto folder = File::createTempFile ("planner");
    folder.createDirectory();

    {
        const TestLog log ("KELVANE_BRIDGE_DEBUG", folder.getFullPathName());
        EXPECT_EQ (build ({ island }).outline, plain.outline);
        EXPECT_EQ (log.count ("  region 1 piece 1 area 400 box 14.0,40.0 20.0x20.0 edges 108 starts 108"), 1)
            << log.getText();
        EXPECT_EQ (log.count ("      -> bar 0 to 0 (14.?,*)->(*) len * cost * q * pen *"), 1);
        EXPECT_EQ (log.count ("  piece 1 to 0 (*)->(*) width 1.50"), 1);
    }

    // Eight pixels to the millimetre; the frame is solid, but no detail.
    for (const String raster : { "solid", "detail" })
    {
        const auto files = folder.findChildFiles (File::findFiles, false, "occupancy-*-" + raster + ".png");
        ASSERT_EQ (files.size(), 1);
        const auto picture = ImageFileFormat::loadFrom (files[0]);
        EXPECT_EQ (picture.getBounds(), Rectangle<int> (1601, 801));
        EXPECT_EQ (picture.getPixelAt (8 * 24, 8 * 50), Colours::white);
        EXPECT_EQ (picture.getPixelAt (8 * 100, 8 * 50), Colours::black);
        EXPECT_EQ (picture.getPixelAt (8 * 5, 8 * 50), raster == "solid" ? Colours::white : Colours::black);
    }

    folder.deleteRecursively();

    const TestLog log ("KELVANE_BRIDGE_TIMING", "1");
    build ({ island });
    EXPECT_TRUE (log.getText().matchesWildcard ("Strong supports: erode * ms, regions * ms (parts *, busy *, raster *, "
                                                "grids *) ms, reach * ms; 2 regions, 1 bars",
                                                false))
        << log.getText();
}

TEST (SupportModes, patternsOfOlderProjectsHaveNames)
{
    const std::pair<int, const char*> cases[] = { { 1, "Automatic - 1 horizontal" },
                                                  { 3, "Automatic - 4 sides" },
                                                  { 5, "Automatic - 2 vertical" },
                                                  { 11, "Each piece - 2 horizontal" },
                                                  { 14, "Each piece - 1 horizontal + 1 vertical" },
                                                  { 17, "Automatic - shortest" } };

    for (auto [pattern, label] : cases)
        EXPECT_EQ (getSupportPatternLabel (pattern), label);
}
