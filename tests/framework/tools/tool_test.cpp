#include "framework/widgets/host/LayerCallback.h"
#include "support/TestView.h"
#include "framework/tools/SxPanTool.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/SxToolCallback.h"

#include <gtest/gtest.h>

namespace
{
class MainComponentDouble : public AppHost, public LayerCallback
{
public:
    MainComponentDouble() { setInstance (this); }

    LayerCallback* getLayerCallback() override { return this; }
    bool isLaunchKind (int asked) const override { return asked == kind; }
    void pushUndoState() override {}
    SxImageRgbaBytes* getSourceImage() override { return nullptr; }
    void setActiveTool (SxTool* tool) override { asked.push_back (tool); }

    std::vector<SxTool*> asked;
    int kind = 0;
};

class ToolListener : public SxToolCallback
{
public:
    ToolListener (String& textToWrite, String nameToWrite)
        : text (textToWrite)
        , name (nameToWrite)
    {
    }

    void toolActivated (Component*, bool on) override { text << name << (on ? "+ " : "- "); }

    String& text;
    String name;
};
}

TEST (Tool, SwitchesThroughTheMainComponentAndTellsBothListenersInOrder)
{
    MainComponentDouble host;
    SxTool tool ("tool", {}, {}, {});
    String heard;
    ToolListener strip (heard, "strip"), owner (heard, "owner");
    tool.firstToolCallback = &strip;
    tool.toolCallback = &owner;

    tool.buttonClicked (&tool);
    EXPECT_FALSE (tool.isActive());
    tool.setActive (true);
    EXPECT_EQ (heard, "strip+ owner+ ");
    tool.buttonClicked (&tool);
    EXPECT_TRUE (tool.isActive());
    EXPECT_EQ (host.asked, (std::vector<SxTool*> { &tool, nullptr }));
}

TEST (Tool, ZoomsWithTwoFingersOnTouchDevicesOnly)
{
    MainComponentDouble host;
    SxTool tool ("tool", {}, {}, {});

    for (const int kind : { 0, 7 })
    {
        host.kind = kind;
        TestView view (1.0f, { 10, 20 });
        tool.documentView = &view;

        view.pressed = { { 100, 100 }, { 200, 100 } };
        tool.canvasMouseDown (view.event (view.pressed[1]));
        view.pressed[1] = { 300, 100 };
        tool.canvasMouseDrag (view.event (view.pressed[1]));

        EXPECT_EQ (view.zoom, kind == 7 ? 2.0f : 1.0f);
        EXPECT_EQ (view.at (140, 80), kind == 7 ? Point<float> (200, 100) : Point<float> (150, 100));
        view.pressed.clear();
        tool.canvasMouseUp (view.event ({ 300, 100 }));
        EXPECT_TRUE (isZeroPoint (tool.gestureMidpoint));
    }
}

TEST (Tool, PansWithThePointer)
{
    TestView view (2.0f);
    SxPanTool tool ("panTool", {}, {}, {});
    tool.documentView = &view;
    tool.canvasMouseDown (view.event ({ 50, 50 }));
    tool.canvasMouseDrag (view.event ({ 60, 45 }));
    tool.canvasMouseDrag (view.event ({ 90, 40 }));
    EXPECT_EQ (view.offset, Point<float> (40, -10));
}
