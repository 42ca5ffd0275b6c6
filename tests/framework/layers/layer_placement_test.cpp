#include "PaintedLayer.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/StaticImageLayer.h"
#include "framework/layers/SxFunStuffPlacementToolCallback.h"
#include "framework/layers/SxLayerFunStuffPlacementTool.h"
#include "framework/widgets/host/LayerCallback.h"
#include "support/ToolMouse.h"
#include "framework/tools/SxFunItem.h"
#include "framework/widgets/host/AppHost.h"

#include <gtest/gtest.h>

namespace
{
/** A layer that lies where its one item is. */
class PlacedLayer : public PaintedLayer, public SxFunStuffPlacementToolCallback
{
public:
    PlacedLayer (float x, float y)
    {
        item.center = { x, y };
        item.scale = { 100, 100 };
        item.updateCorners();
        items.push_back (&item);
    }

    void itemTransformed (SxPlacement*, SxPlacement, SxRect* area, bool final) override
    {
        ++(final ? finalReports : steps);
        lastArea = *area;
    }

    std::vector<SxPlacement*>& getItems() override { return items; }
    void itemAction() override { item.center = { 1000, 500 }; }

    SxFunItem item;
    std::vector<SxPlacement*> items;
    SxRect lastArea;
    int steps = 0, finalReports = 0;
};

class LayerPlacementTest : public testing::Test,
                           public ToolMouse<SxLayerFunStuffPlacementTool>,
                           public AppHost,
                           public LayerCallback
{
public:
    LayerPlacementTest()
        : ToolMouse (view, tool)
        , tool ("placement", {}, {}, {})
    {
        AppHost::setInstance (this);
        stack.insertLayer (std::make_unique<StaticImageLayer>(), 0);
        stack.insertLayer (std::make_unique<PlacedLayer> (200, 200), 1);
        stack.insertLayer (std::make_unique<PlacedLayer> (240, 200), 2);
        lower = dynamic_cast<PlacedLayer*> (stack.getLayers()[1]);
        upper = dynamic_cast<PlacedLayer*> (stack.getLayers()[2]);

        panel.layerManager = &stack;
        panel.layerCallback = this;
        panel.setSize (256, 300);
        panel.buildContent();
        panel.addSelectionListener (&tool);

        tool.layerController = &panel;
        tool.layerManager = &stack;
        tool.documentView = &view;
    }

    LayerCallback* getLayerCallback() override { return this; }
    void pushUndoState() override { ++undoStates; }
    SxImageRgbaBytes* getSourceImage() override { return nullptr; }
    void setActiveTool (SxTool*) override {}

    TestView view;
    LayerManager stack;
    LayerController panel;
    SxLayerFunStuffPlacementTool tool;
    PlacedLayer *lower, *upper;
    int undoStates = 0;
};
}

TEST_F (LayerPlacementTest, MovesTheUpperLayerOnly)
{
    dragFromTo ({ 230, 200 }, { 260, 230 });
    EXPECT_TRUE (upper->isSelected());
    EXPECT_FALSE (lower->isSelected());
    EXPECT_EQ (upper->item.center.x, 270);
    EXPECT_EQ (lower->item.center.x, 200);
    EXPECT_EQ (upper->finalReports, 1);
    EXPECT_EQ (undoStates, 1);
    EXPECT_TRUE (upper->lastArea.containsInclusive ({ 190, 150 }));

    // Back at the start: the layer still hears the end, but there is nothing to undo.
    press ({ 270, 230 });
    drag ({ 300, 230 });
    drag ({ 270, 230 });
    release ({ 270, 230 });
    EXPECT_EQ (upper->finalReports, 2);
    EXPECT_EQ (undoStates, 1);
}

TEST_F (LayerPlacementTest, ScalesSeveralLayersAboutTheirCommonBox)
{
    dragFromTo ({ 280, 200 }, { 280, 200 });
    dragFromTo ({ 155, 200 }, { 155, 200 }, ModifierKeys::shiftModifier);
    EXPECT_EQ (tool.getSelectedItems().size(), 2u);

    dragFromTo ({ 290, 250 }, { 430, 350 }); // the box runs from 150, 150 to 290, 250
    EXPECT_NEAR (lower->item.center.x, 250, 0.01);
    EXPECT_NEAR (upper->item.center.x, 330, 0.01);
    EXPECT_NEAR (upper->item.scale.y, 200, 0.01);
    EXPECT_EQ (undoStates, 1);

    ImageButton reset ("resetToolButton");
    tool.buttonClicked (&reset);
    EXPECT_EQ (lower->item.center.x, 1000);
    EXPECT_EQ (upper->item.center.x, 1000);
}

TEST_F (LayerPlacementTest, LeavesLockedAndHiddenLayersAlone)
{
    upper->item.locked = true;
    dragFromTo ({ 280, 200 }, { 330, 200 });
    EXPECT_TRUE (upper->isSelected());
    EXPECT_EQ (upper->item.center.x, 240);

    upper->setVisible (false);
    dragFromTo ({ 230, 200 }, { 240, 200 });
    EXPECT_TRUE (lower->isSelected());
    EXPECT_EQ (lower->item.center.x, 210);
}

TEST_F (LayerPlacementTest, RecordsADragWhoseLayerIsHiddenMeanwhile)
{
    press ({ 230, 200 });
    drag ({ 260, 230 });
    upper->setVisible (false);
    release ({ 260, 230 });
    EXPECT_EQ (upper->finalReports, 1);
    EXPECT_EQ (undoStates, 1);
}
