#include "framework/tools/SxPlacementTool.h"

#include "support/EventLoop.h"
#include "support/ToolMouse.h"
#include "framework/tools/PlacementHandles.h"
#include "framework/tools/SxFunItem.h"
#include "framework/tools/SxPlacementToolCallback.h"

#include <gtest/gtest.h>

namespace
{
class ItemSource : public SxPlacementToolCallback
{
public:
    void itemTransformed (SxPlacementTool*, SxPlacement* item, SxPlacement, bool final) override
    {
        ++(final ? finalReports : steps);
        lastItem = item;
    }

    std::vector<SxPlacement*>& getItems (SxPlacementTool*) override { return items; }
    void deleteRequested (SxPlacementTool*) override { ++deletions; }

    std::vector<SxPlacement*> items;
    SxPlacement* lastItem = nullptr;
    int steps = 0, finalReports = 0, deletions = 0;
};

class PlacementToolTest : public testing::Test, public ToolMouse<SxPlacementTool>
{
public:
    PlacementToolTest()
        : ToolMouse (view, tool)
        , tool ("placement", {}, {}, {})
    {
        tool.itemSource = &source;
        tool.documentView = &view;
        tool.allowsMultipleSelection = true;
    }

    SxPlacement& add (float x, float y, float width, float height)
    {
        placements.push_back (std::make_unique<SxPlacement> (SxPoint (x, y), SxPoint (width, height)));
        source.items.push_back (placements.back().get());
        return *placements.back();
    }

    static void expectNear (const SxPoint& point, float x, float y)
    {
        EXPECT_NEAR (point.x, x, 0.01f);
        EXPECT_NEAR (point.y, y, 0.01f);
    }

    TestView view;
    ItemSource source;
    SxPlacementTool tool;
    std::vector<std::unique_ptr<SxPlacement>> placements;
};
}

TEST_F (PlacementToolTest, DragsFollowThePointerAtAnyZoom)
{
    for (const float zoom : { 0.25f, 1.0f, 3.7f })
    {
        view.zoom = zoom;
        view.offset = { 31.5f, -12.0f };
        source.items.clear();
        auto& item = add (500, 400, 300, 200);

        // An unselected item is selected and moved by one press.
        press (view.at (520, 410));
        EXPECT_TRUE (item.isSelected);
        drag (view.at (600, 380));
        view.offset += { 40, 25 }; // by the wheel
        drag (view.at (720, 460));
        expectNear (item.center, 700, 450);
        release (view.at (720, 460));

        // The corner comes under the pointer, the opposite one stays.
        press (view.at (850, 550));
        drag (view.at (910, 700), ModifierKeys::shiftModifier);
        expectNear (item.corners[3], 910, 700);
        expectNear (item.corners[0], 550, 350);
        release (view.at (910, 700));

        // The knob hangs below the item and turns it by the pointer's angle.
        const SxPoint knob = PlacementHandles::getKnob (view, item);
        press ({ knob.x, knob.y });
        drag (view.at (item.center.x + 900, item.center.y));
        EXPECT_NEAR (item.orientation, MathConstants<double>::halfPi, 1e-5);
        release ({ knob.x, knob.y });
    }

    EXPECT_EQ (source.finalReports, 9);
}

TEST_F (PlacementToolTest, ClicksSelectAndReportNothing)
{
    auto& lower = add (100, 100, 100, 100);
    auto& upper = add (120, 120, 20, 20);

    click ({ 70, 70 });
    EXPECT_TRUE (lower.isSelected);
    click ({ 119, 121 }); // on the selected one, but the other one lies over it
    EXPECT_TRUE (upper.isSelected);
    EXPECT_FALSE (lower.isSelected);
    click ({ 70, 75 }, ModifierKeys::shiftModifier);
    EXPECT_EQ (tool.getSelectedItems().size(), 2u);
    click ({ 400, 400 });
    EXPECT_TRUE (tool.getSelectedItems().empty());
    EXPECT_EQ (source.steps + source.finalReports, 0);
}

TEST_F (PlacementToolTest, ScalesAndTurnsSeveralItemsAsOneBox)
{
    auto& left = add (100, 100, 100, 100);
    auto& right = add (300, 200, 100, 100);
    left.isSelected = right.isSelected = true;

    press ({ 350, 250 }); // the box runs from 50, 50 to 350, 250
    drag ({ 650, 450 });
    release ({ 650, 450 });
    expectNear (left.center, 150, 150);
    expectNear (right.center, 550, 350);
    expectNear (right.scale, 200, 200);

    press ({ 350, 485 });
    drag ({ 900, 250 });
    release ({ 900, 250 });
    expectNear (left.center, 250, 450);
    expectNear (right.center, 450, 50);
    EXPECT_EQ (source.finalReports, 4);
}

TEST_F (PlacementToolTest, EndsADragWhenItIsSwitchedOffAndForgetsVanishedItems)
{
    auto& item = add (100, 100, 100, 100);
    add (300, 100, 100, 100).isSelected = true;
    item.isSelected = true;

    press ({ 100, 100 });
    drag ({ 150, 100 });
    source.items.pop_back();
    placements.pop_back();
    drag ({ 160, 100 });
    tool.setActive (false);
    EXPECT_EQ (source.finalReports, 1);
    expectNear (item.center, 160, 100);

    drag ({ 300, 300 });
    expectNear (item.center, 160, 100);
}

TEST_F (PlacementToolTest, ReportsASeriesOfArrowKeysOnceAfterASecond)
{
    auto& item = add (100, 100, 50, 50);
    EXPECT_FALSE (tool.canvasKeyPressed (KeyPress (KeyPress::leftKey)));
    item.isSelected = true;

    for (int i = 0; i < 22; ++i)
        EXPECT_TRUE (tool.canvasKeyPressed (KeyPress (KeyPress::rightKey)));

    expectNear (item.center, 130, 100); // 20 single steps, then steps of 5
    tool.canvasKeyStateChanged (false);
    tool.canvasKeyPressed (KeyPress (KeyPress::upKey));
    tool.canvasKeyStateChanged (false);
    expectNear (item.center, 130, 99);

    runFor (200);
    EXPECT_EQ (source.finalReports, 0);
    EXPECT_TRUE (waitUntil ([this] { return source.finalReports > 0; }));
    runFor (50);
    EXPECT_EQ (source.finalReports, 1);

    EXPECT_FALSE (tool.canvasKeyPressed (KeyPress (KeyPress::deleteKey)));
    EXPECT_EQ (source.deletions, 1);
}

TEST_F (PlacementToolTest, PaintsFrameHandlesAndKnobOfTheSelection)
{
    add (100, 100, 100, 60).isSelected = true;
    Image canvas (Image::ARGB, 300, 300, true);

    {
        Graphics g (canvas);
        tool.paintOverlay (g, {});
    }

    EXPECT_EQ (canvas.getPixelAt (50, 70), Colours::white);   // a corner disc
    EXPECT_EQ (canvas.getPixelAt (100, 165), Colours::white); // the knob, 35 below the edge
    EXPECT_EQ (canvas.getPixelAt (100, 70), Colours::white);  // the outline
    EXPECT_EQ (canvas.getPixelAt (80, 90), Colours::transparentBlack);
}

TEST_F (PlacementToolTest, ShowsThePictureOfAnItemWhichTakesItsShape)
{
    SxFunItem item;
    item.picture = makeRef<SxImageRgbaBytes> (40, 20);
    item.picture->fill ({ 255, 0, 200, 0 });
    item.documentView = &view;
    view.size = { 2048, 1000 };
    expectNear (item.getDisplaySize(), 600, 300);

    source.items.push_back (&item);
    const Image canvas (Image::RGB, 50, 50, true);
    {
        Graphics g (canvas);
        tool.paintOverlay (g, {});
    }
    EXPECT_EQ (canvas.getPixelAt (30, 10), Colour (0, 200, 0));
}
