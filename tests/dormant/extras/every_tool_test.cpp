#include "AddonFrame.h"
#include "dormant/extras/tools/SxBubbleItem.h"
#include "dormant/extras/tools/SxCenterResizePlacementTool.h"
#include "dormant/extras/tools/SxClickTool.h"
#include "dormant/extras/tools/SxColorBrushTool.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/panels/SxPanelComponent.h"

// Every tool and add-on in the real window: shown, used, and deleted with whatever it opens still open. With a folder
// in CONTROL_PICTURES the window is drawn into it each time.

namespace
{
struct EveryTool : AddonFrame, testing::WithParamInterface<int>
{
    EveryTool()
    {
        window->setSize (GetParam(), 760);
        runMessages();
        view->setZoomAndOffset (places.zoom, places.offset);
    }

    void look (const String& name)
    {
        runMessages (20);
        writePicture (name, *app);
    }

    void writePicture (const String& name, Component& shown)
    {
        const Image picture = shown.createComponentSnapshot (shown.getLocalBounds());

        if (const String pictures = SystemStats::getEnvironmentVariable ("CONTROL_PICTURES", {}); pictures.isNotEmpty())
        {
            FileOutputStream file (File (pictures).getChildFile (name + " " + String (GetParam()) + ".png"));
            file.setPosition (0);
            PNGImageFormat().writeImageToStream (picture, file);
        }
    }

    /** The tool is deleted in the middle of a drag, after it has opened what it can. */
    template <class Tool, class... Arguments>
    void tryTool (const String& name, std::function<void (Tool&)> prepare, Arguments... arguments)
    {
        SCOPED_TRACE (name);
        const int children = app->getNumChildComponents();

        {
            Tool tool (name, {}, {}, {}, arguments...);
            tool.documentView = view;
            prepare (tool);
            app->setActiveTool (&tool);
            dragOnView ({ 170, 110 }, { 270, 130 }, false);
            look (name);
            app->setActiveTool (nullptr);
            view->mouseUp (places.event ({}));
        }

        runMessages (5);
        EXPECT_EQ (app->getNumChildComponents(), children);
        EXPECT_EQ (Component::getCurrentlyModalComponent(), nullptr);
    }

    void openPicker (const String& name)
    {
        findControl<Button> (*app, name)->triggerClick();
        runMessages (5);
    }

    SxLayoutComponent* addPanel (int width, int height)
    {
        panel.setBounds (200, 50, width, height);
        view->addAndMakeVisible (panel);
        return &panel;
    }

    SxLayoutComponent panel { false, false };
};

TEST_P (EveryTool, IsShownUsedAndDeleted)
{
    struct Painter : SxColorBrushToolCallback
    {
        SxImageAlphaByte* getPaintMask() override { return &mask; }
        SxImageRgbaBytes* getColourImage() override { return &image; }
        SxImageAlphaByte mask { 300, 200 };
        SxImageRgbaBytes image { 300, 200 };
    } painter;

    SegmentOwner segments;
    CreaseOwner creases;
    EllipseOwner ellipses;
    LightOwner lights;
    ItemOwner items;
    auto* light = lights.shading.lights[0].get();

    // clang-format off
    tryTool<SxBrushTool> ("brush", [&] (auto& tool) { tool.brushCallback = &painter; }, false);
    tryTool<SxColorBrushTool> ("colour brush", [&] (auto& tool) { tool.colorCallback = &painter; }, false);
    tryTool<SxBrushLineTool> ("line brush", [] (auto& tool) { tool.outlineCursor = false; }, false);
    tryTool<SxEyeDropperTool> ("eye-dropper", [] (auto&) {}, nullptr);
    tryTool<SxClickTool> ("click", [] (auto&) {}, nullptr);
    tryTool<SxPointListLineTool> ("freehand", [] (auto&) {}, (uint8) 0);
    tryTool<SxCenterResizePlacementTool> ("placement", [&] (auto& tool) { tool.itemSource = &items; });
    tryTool<SxEllipseTool> ("ellipse", [&] (auto& tool) { tool.ellipseCallback = &ellipses; });
    tryTool<SxSegmentTool> ("segment", [] (auto&) {}, &segments);
    tryTool<SxCreaseTool> ("crease", [&] (auto& tool) { app->setActiveTool (&tool);
                                                        tool.showSegmentEditor (0);
                                                        look ("crease editor"); }, &creases);
    tryTool<SxCreaseTool> ("crease panel", [&] (auto& tool) { tool.setEditorContent (addPanel (500, 110));
                                                              tool.buildSegmentEditor (0); }, &creases);
    tryTool<SxLightTool> ("light", [&] (auto& tool) { app->setActiveTool (&tool);
                                                      tool.showEditCallout (light);
                                                      look ("light editor");
                                                      openPicker ("lightColorSliderColor"); }, &lights, &lights.shading);

    for (const int width : { 380, 500 })
        tryTool<SxLightTool> ("light panel " + String (width), [&] (auto& tool) { tool.setEditComponent (addPanel (width, 200));
                                                                                  tool.buildEditControls (light);
                                                                                  tool.duplicateSelectedLight(); },
                              &lights, &lights.shading);
    // clang-format on

    {
        SxBubbleItem bubble;
        bubble.documentView = view;
        bubble.center = { 100, 60 };
        bubble.showItemEditor();
        look ("bubble");
        openPicker ("SxBubbleItemColorPicker");
        findControl<ComboBox> (*bubble.editPanel, "textFontComboBox")->showPopup();
        look ("bubble fonts");

        if (auto* menu = Component::getCurrentlyModalComponent())
            writePicture ("bubble font menu", *menu);
    }

    runMessages();
    EXPECT_EQ (Component::getCurrentlyModalComponent(), nullptr);
}

TEST_P (EveryTool, OfAnAddonIsShownAndGoesWithItsLayer)
{
    addLayerWith<BrushAddon> (0);
    look ("brush add-on");
    addLayerWith<BrushPointListAddon> (0);
    look ("stroke add-on");
    addLayerWith<EllipseAddon>();
    push ("addEllipseTool");
    look ("ellipse add-on");
    addLayerWith<RavelleBrushPointListAddon> (0);
    look ("colour add-on options");

    // A frame without a tool strip leaves the tools on the settings page.
    app->showsToolTab = false;
    const ScopedValueSetter<SxToolTabController*> noStrip (app->toolTabController, nullptr);
    addLayerWith<BrushPointListAddonEffectUI> (0);
    look ("stroke add-on page");
    addLayerWith<RavelleColorizeBrushPointListAddon> (0).keyPressed ('I');
    look ("colorize add-on page");
    addLayerWith<RavelleBrushPointListAddon> (0).keyPressed ('B');
    look ("colour add-on page");

    openPicker ("RavelleBrushColorPickerColor");
    dragOnView ({ 50, 100 }, { 250, 100 }, false);
    app->showLayerControls (nullptr);
    runMessages();
    EXPECT_EQ (Component::getCurrentlyModalComponent(), nullptr);
}

INSTANTIATE_TEST_SUITE_P (Widths, EveryTool, testing::Values (1024, 1400));
}
