#include "framework/core/SxSegment.h"
#include "studio/sheets/KelvaneSheetPlacementTool.h"
#include "studio/sheets/KelvaneSheetPlacementToolCallback.h"
#include "support/ToolMouse.h"
#include "framework/tools/SxFunItem.h"

#include <gtest/gtest.h>

namespace
{
class ItemPlacementTest : public testing::Test,
                          public ToolMouse<KelvaneSheetPlacementTool>,
                          public KelvaneSheetPlacementToolCallback
{
public:
    ItemPlacementTest()
        : ToolMouse (view, tool)
        , tool ("items", {}, {}, {})
    {
        tool.documentView = &view;
        tool.callback = this;
    }

    ~ItemPlacementTest() override { deleteAll(); }

    SxFunItem& add (float x, float y, float width, float height)
    {
        auto* item = new SxFunItem();
        item->center = { x, y };
        item->scale = { width, height };
        item->updateCorners();
        items.push_back (item);
        return *item;
    }

    void deleteAll()
    {
        for (auto* item : std::exchange (items, {}))
            delete item;
    }

    std::vector<SxFunItem*>& getItems (KelvaneSheetPlacementTool*) override { return items; }

    void itemTransformed (KelvaneSheetPlacementTool*, SxFunItem*, SxPlacement, const SxRect&, bool final) override
    {
        ++(final ? finalReports : steps);

        if (deletesItems)
            deleteAll();
    }

    void deleteItem (SxFunItem* item) override
    {
        items.erase (std::find (items.begin(), items.end(), item));
        delete item;
    }

    void selectionChanged (KelvaneSheetPlacementTool*, SxFunItem* item) override { selected = item; }
    bool rendersWhileDragging() override { return false; }

    Image paint()
    {
        Image image (Image::ARGB, 800, 600, true);
        Graphics g (image);
        tool.paintOverlay (g, {});
        return image;
    }

    TestView view;
    KelvaneSheetPlacementTool tool;
    std::vector<SxFunItem*> items;
    SxFunItem* selected = nullptr;
    int steps = 0, finalReports = 0;
    bool deletesItems = false;
};
}

TEST_F (ItemPlacementTest, OnlyTheItemUnderThePointerIsOutlined)
{
    add (200, 200, 200, 200);
    tool.outlineAllItems = false;

    for (const float x : { 250, 500 })
    {
        tool.canvasMouseMove (view.event ({ x, 200 }, 0, false));
        EXPECT_EQ (paint().getPixelAt (100, 200).isTransparent(), x > 300);
    }
}

TEST_F (ItemPlacementTest, FirstPressSelectsAndTheNextOneMoves)
{
    auto& lower = add (200, 200, 200, 200);
    auto& upper = add (250, 200, 200, 200);

    press ({ 270, 180 });
    drag ({ 300, 180 });
    release ({ 300, 180 });
    EXPECT_EQ (selected, &upper);
    EXPECT_EQ (upper.center.x, 250);

    press ({ 270, 180 });
    drag ({ 300, 190 });
    release ({ 300, 190 });
    EXPECT_EQ (upper.center.x, 280);
    EXPECT_EQ (upper.center.y, 210);
    EXPECT_EQ (finalReports, 1);

    // A locked item is taken only where there is no other.
    upper.locked = true;
    click ({ 220, 140 });
    EXPECT_EQ (selected, &lower);
    click ({ 350, 250 });
    EXPECT_EQ (selected, &upper);

    press ({ 350, 250 });
    drag ({ 400, 250 });
    release ({ 400, 250 });
    EXPECT_EQ (upper.center.x, 280);

    // The centre stays in the document.
    click ({ 120, 250 });
    press ({ 120, 250 });
    drag ({ 20, 250 });
    drag ({ -400, 250 });
    release ({ -400, 250 });
    EXPECT_EQ (lower.center.x, 100);
}

TEST_F (ItemPlacementTest, ScalesThroughTheCentreAndBack)
{
    for (const float zoom : { 0.25f, 1.0f, 4.0f })
    {
        view.zoom = zoom;
        deleteAll();
        auto& item = add (300 / zoom, 300 / zoom, 200 / zoom, 100 / zoom);
        item.isSelected = true;

        const Point<float> centre (300, 300), corner (400, 350);
        press (corner);
        drag ({ 350, 325 });
        EXPECT_NEAR (item.scale.x * zoom, 100, 0.01);
        drag ({ 305, 302 });
        EXPECT_NEAR (item.scale.x * zoom, 45, 0.01);
        drag (centre);
        EXPECT_NEAR (item.scale.x * zoom, 45, 0.01);
        EXPECT_TRUE (std::isfinite (item.orientation));

        // Out on the other side: turned by half a circle, and as large as before.
        drag ({ 200, 250 });
        EXPECT_NEAR (item.scale.x * zoom, 200, 0.1);
        EXPECT_NEAR (item.scale.y * zoom, 100, 0.1);
        EXPECT_NEAR (std::cos (item.orientation), -1, 1e-4);

        drag (corner);
        release (corner);
        EXPECT_NEAR (item.scale.x * zoom, 200, 0.1);
        EXPECT_NEAR (std::sin (item.orientation), 0, 1e-4);
    }
}

TEST_F (ItemPlacementTest, DragsCornersSidesAndTheKnob)
{
    tool.simpleCorners = false;
    tool.showSideHandles = tool.aspectByDefault = true;
    auto& item = add (300, 300, 200, 100);
    item.isSelected = true;
    const auto dragTo = [&] (Point<float> from, Point<float> to, int modifiers = 0)
    {
        press (from);
        drag ({ 300, 300 }, modifiers);
        drag (to, modifiers);
        release (to);
    };

    dragTo ({ 400, 350 }, { 600, 450 });
    EXPECT_EQ (item.scale.x, 400);
    EXPECT_EQ (item.scale.y, 200);
    EXPECT_EQ (item.center.x, 400);

    dragTo ({ 600, 450 }, { 400, 450 }, ModifierKeys::shiftModifier);
    EXPECT_EQ (item.scale.x, 200);
    EXPECT_EQ (item.scale.y, 200);

    dragTo ({ 200, 350 }, { 100, 300 }); // the left side
    EXPECT_EQ (item.scale.x, 300);
    EXPECT_EQ (item.scale.y, 200);
    EXPECT_EQ (item.center.x, 250);

    dragTo ({ 250, 485 }, { 500, 350 }); // the knob, a quarter to the right
    EXPECT_NEAR (item.orientation, MathConstants<double>::halfPi, 1e-6);
    EXPECT_EQ (item.scale.x, 300);
}

TEST_F (ItemPlacementTest, TheMiddleMovesAnItemOfAnySizeAndTheSignBesideItDeletesIt)
{
    tool.simpleCorners = false;
    tool.showSideHandles = tool.aspectByDefault = true;
    constexpr double half = MathConstants<double>::pi;

    const struct
    {
        SxPoint place, size;
        double orientation;
    } cases[] = { { { 300, 300 }, { 70, 70 }, 0 },        { { 300, 300 }, { 20, 20 }, 0 },
                  { { 300, 300 }, { 300, 6 }, 0 },        { { 300, 300 }, { 6, 300 }, 0 },
                  { { 300, 300 }, { 120, 120 }, 0 },      { { 300, 300 }, { 200, 200 }, 0 },
                  { { 300, 300 }, { 70, 70 }, 0.8 },      { { 300, 40 }, { 70, 70 }, 0 },
                  { { 300, 12 }, { 580, 20 }, 0 },        { { 300, 560 }, { 70, 70 }, half },
                  { { 760, 300 }, { 70, 70 }, -half / 2 } };

    for (const auto& test : cases)
    {
        SCOPED_TRACE (String (test.size.x) + " x " + String (test.size.y) + " at " + String (test.place.y));
        auto& item = add (test.place.x, test.place.y, test.size.x, test.size.y);
        item.orientation = test.orientation;
        item.isSelected = true;

        for (const float offset : { -6.0f, 0.0f, 6.0f })
        {
            const Point<float> middle (item.center.x, item.center.y + offset);
            dragFromTo (middle, middle + Point<float> (20, 0));
            dragFromTo (middle + Point<float> (20, 0), middle);
            click (middle);
            ASSERT_EQ (items.size(), 1u);
            EXPECT_EQ (item.center.x, test.place.x);
            EXPECT_EQ (item.scale.x, test.size.x);
        }

        const auto sign = tool.getActionHandlePosition (item, KelvaneSheetPlacementTool::Icon::remove);
        EXPECT_TRUE (view.component.getLocalBounds().reduced (11).contains (roundToInt (sign.x), roundToInt (sign.y)));
        click ({ sign.x, sign.y });
        EXPECT_TRUE (items.empty());
        deleteAll();
    }
}

TEST_F (ItemPlacementTest, IconsCopyLockAndDelete)
{
    auto& item = add (300, 300, 200, 200);
    item.isSelected = item.showsDuplicateHandle = item.showsLockHandle = true;

    click ({ 300 - 34, 200 });
    EXPECT_TRUE (item.locked);
    click ({ 300 - 34, 200 });
    EXPECT_FALSE (item.locked);

    click ({ 300 + 34, 200 });
    ASSERT_EQ (items.size(), 2u);
    EXPECT_EQ (selected, items[1]);
    EXPECT_FALSE (item.isSelected);
    EXPECT_EQ (items[1]->center.x, 330);
    EXPECT_EQ (items[1]->center.y, 330);

    // A press on an icon that becomes a drag does nothing.
    press ({ 330, 230 });
    drag ({ 360, 230 });
    release ({ 360, 230 });
    EXPECT_EQ (items.size(), 2u);

    click ({ 330, 230 });
    ASSERT_EQ (items.size(), 1u);

    // Too narrow for more than the delete icon.
    item.scale = { 100, 200 };
    item.isSelected = true;
    click ({ 300, 200 });
    EXPECT_TRUE (items.empty());
}

TEST_F (ItemPlacementTest, ItemsMayVanishInEveryCall)
{
    const auto use = [&]
    {
        drag ({ 320, 300 });
        tool.canvasMouseMove (view.event ({ 310, 300 }));
        release ({ 320, 300 });
        paint();
        tool.bringSelectedToFront();
        tool.sendSelectedToBack();
        click ({ 300, 300 });
        tool.setActive (true);
    };

    const auto start = [&]
    {
        deleteAll();
        add (100, 100, 50, 50);
        add (300, 300, 200, 200).isSelected = true;
        tool.canvasMouseMove (view.event ({ 300, 300 }));
        paint();
        press ({ 310, 300 });
        drag ({ 315, 300 });
    };

    start();
    deleteAll();
    use();

    start();
    deletesItems = true;
    use();

    deletesItems = false;
    start();
    deletesItems = true;
    release ({ 320, 300 });
    use();
    EXPECT_TRUE (items.empty());

    // While a held arrow key moves an item
    deletesItems = false;
    start();
    release ({ 315, 300 });
    EXPECT_TRUE (tool.canvasKeyPressed (KeyPress (KeyPress::rightKey)));
    deleteAll();
    EXPECT_FALSE (tool.canvasKeyPressed (KeyPress (KeyPress::rightKey)));
    tool.canvasKeyStateChanged (false);
    tool.setActive (false);
}
