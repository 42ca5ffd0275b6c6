#include "AddonFrame.h"
#include "ToolBench.h"
#include "dormant/controls/sliders/SxLabelSliderPro.h"
#include "dormant/effects/records/StoredRecords.h"
#include "framework/tools/ColorHistoryAddon.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

namespace
{
struct Addons : AddonFrame
{
    static int strokesAt (LineBrushAddon& addon, int mode, int x, int y)
    {
        SxImageAlphaByte mask (900, 600);
        addon.renderMask (mask, mode);
        return byteAt (mask, x, y);
    }

    /** Nothing that reaches an add-on whose controls are gone may touch them. */
    template <class Addon>
    void expectToLiveWithoutControls (Addon& addon)
    {
        app->showLayerControls (nullptr);
        EXPECT_TRUE (layer->tools.empty());

        for (auto* name : { "manualBrushSizeSlider", "resetToolButton", "addEllipseTool", "removeEllipseTool",
                            "brushOnTool", "RavelleBrushColorPicker" })
        {
            Slider stray (name);
            stray.setRange (5, 250);
            layer->controlChanged (&stray);
        }

        if constexpr (! std::is_same_v<Addon, EllipseAddon>)
            for (const int key : { ']', 'B', 'I' })
                EXPECT_FALSE (addon.keyPressed (key));

        layer->updateEffectUI();
        layer->sourceImageChanged (app->getSourceImage());
        app->showLayerControls (layer);
        EXPECT_FALSE (layer->tools.empty());
    }

    SxPropertySet saved()
    {
        SxPropertySet set;
        layer->saveToPropertySet (set, {});
        return set;
    }

    SxImageRgbaBytes full { 900, 600 };
};

TEST_F (Addons, TheBrushMixesTwoPicturesAtAnySize)
{
    auto& addon = addLayerWith<BrushAddon> (0);
    control<Slider> ("manualBrushSizeSlider").setValue (20, sendNotificationSync);
    EXPECT_EQ (findControl<Slider> (*addon.brushOffTool->toolUIComponent, "manualBrushSizeSlider")->getValue(), 20);
    addon.brushOnTool->setBrushOpacity (1);
    dragOnView ({ 200, 150 }, { 280, 150 });

    SxImageRgbaBytes overlay (900, 600), target (900, 600);
    full.fill ({ 255, 0, 0, 90 });
    overlay.fill ({ 255, 200, 0, 0 });
    addon.applyMask ({ &full, { 0, 0, 750, 5000 } }, target, &overlay);
    EXPECT_EQ (target.getPixel (720, 450), SxRgbaPixel (255, 200, 0, 0));
    EXPECT_EQ (target.getPixel (240, 150), SxRgbaPixel (255, 0, 0, 90));
    EXPECT_EQ (target.getPixel (751, 450), SxRgbaPixel());

    EXPECT_TRUE (addon.keyPressed ('['));
    EXPECT_FALSE (addon.keyPressed ('['));
    EXPECT_TRUE (addon.keyPressed (']'));
    EXPECT_EQ (addon.brushOffTool->brushSize, 30);

    addon.initialFill = 1;
    expectToLiveWithoutControls (addon);
    EXPECT_EQ (byteAt (*addon.getPaintMask(), 0, 0), 255);
}

/** Makes edits while the preview's thread reads what they change. A slow machine can only hide a fault. */
struct EditsDuringAPreview : Addons
{
    void expectToWaitAndBeDrawn (const char* name, const std::function<double()>& read,
                                 const std::function<void()>& edit)
    {
        SCOPED_TRACE (name);
        const double before = read();
        std::atomic<bool> begun { false };
        double drawn = before;

        layer->alsoRenders = [&]
        {
            drawn = read();

            if (! begun.exchange (true))
                Thread::sleep (100);

            EXPECT_EQ (read(), drawn);
        };

        layer->settingsChanged();
        ASSERT_TRUE (waitUntil ([&] { return begun.load(); }));
        edit();
        layer->settingsChanged(); // as the owner of a tool does
        finishWork();
        layer->alsoRenders = nullptr;
        EXPECT_NE (read(), before);
        EXPECT_EQ (drawn, read());
    }

    std::function<void()> drag (Point<float> from, Point<float> to)
    {
        return [=] { dragOnView (from, to); };
    }
};

TEST_F (EditsDuringAPreview, WaitForItAndAreDrawnAfterwards)
{
    auto& brush = addLayerWith<BrushAddon> (0);
    expectToWaitAndBeDrawn (
        "a dab", [&] { return byteAt (*brush.getPaintMask(), 100, 100); }, drag ({ 100, 100 }, { 120, 100 }));

    auto& lines = addLayerWith<RavelleBrushPointListAddon> (0);
    const auto countStrokes = [&] { return lines.strokes.size(); };
    expectToWaitAndBeDrawn ("a stroke", countStrokes, drag ({ 50, 100 }, { 250, 100 }));
    dragOnView ({ 50, 50 }, { 250, 50 }, false);
    expectToWaitAndBeDrawn ("the tool goes off", countStrokes, [&] { app->setActiveTool (nullptr); });
    view->mouseUp (places.event ({}));
    TextButton reset ("resetToolButton"), resetLights ("resetLightButton"), add ("addEllipseTool");
    expectToWaitAndBeDrawn ("its own button", countStrokes, [&] { lines.buttonClicked (&reset); });

    auto& ellipses = addLayerWith<EllipseAddon>().ellipses;
    expectToWaitAndBeDrawn (
        "the layer's button", [&] { return ellipses.size(); }, [&] { layer->buttonClicked (&add); });

    SegmentOwner segments;
    SxSegmentTool segmentTool ("segments", {}, {}, {}, &segments);
    app->setActiveTool (&segmentTool);
    expectToWaitAndBeDrawn (
        "a key", [&] { return segments.getSegments().size(); },
        [&] { app->keyPressed (KeyPress (KeyPress::deleteKey)); });
    app->setActiveTool (nullptr);

    LightOwner lights;
    SxLayoutComponent panel (false, false);
    SxLightTool lightTool ("lights", {}, {}, {}, &lights, &lights.shading);
    lightTool.setEditComponent (&panel);
    lightTool.buildEditControls (lights.shading.lights[0].get());
    const auto shadowHeight = [&] { return lights.shading.lights[0]->shadowHeight; };
    expectToWaitAndBeDrawn ("a bound slider", shadowHeight,
                            [&] { findControl<Slider> (panel, "shadowHeightSlider")->setValue (13); });
    expectToWaitAndBeDrawn ("the tool's button", shadowHeight, [&] { lightTool.buttonClicked (&resetLights); });
}

TEST_F (Addons, APreviewDrawsAllAreasThatOneMessageHasAskedFor)
{
    addLayerWith<BrushAddon> (0);
    app->renderPreview();
    finishWork();
    app->renderArea ({ 10, 20, 30, 40 });
    app->renderArea ({ 50, 5, 60, 15 });
    finishWork();
    EXPECT_EQ (layer->getRenderParams().area, SxRect (10, 5, 60, 40));
}

TEST_F (Addons, StrokesAreDrawnInPartsAndGoToFullSizeAndBack)
{
    using Mode = LineBrushAddon;
    auto& addon = addLayerWith<BrushPointListAddon> (0);
    control<Slider> ("manualBrushSizeSlider").setValue (20, sendNotificationSync);

    dragOnView ({ 50, 100 }, { 250, 100 }, false);
    EXPECT_FALSE (addon.keyPressed (']'));
    EXPECT_EQ (strokesAt (addon, Mode::finishedStrokes, 150, 100), 0);
    EXPECT_EQ (strokesAt (addon, Mode::everything, 150, 100), 255);
    EXPECT_EQ (strokesAt (addon, Mode::recentPart, 150, 100), 255);
    EXPECT_EQ (strokesAt (addon, Mode::recentPart, 150, 100), 0);
    EXPECT_EQ (strokesAt (addon, Mode::currentLine, 150, 100), 255);

    std::vector<SxPoint> recent;
    view->mouseDrag (places.event (places.at (250, 109)));
    EXPECT_EQ (addon.takeRecentPoints (recent).size(), 2u);
    EXPECT_TRUE (addon.takeRecentPoints (recent).empty());
    view->mouseUp (places.event (places.at (250, 100)));

    app->setActiveTool (addon.brushOffTool);
    dragOnView ({ 200, 50 }, { 200, 150 });
    layer->beginFullResolution (app->getSourceImage(), &full);
    EXPECT_EQ (strokesAt (addon, Mode::finishedStrokes, 450, 312), 255);
    EXPECT_EQ (strokesAt (addon, Mode::finishedStrokes, 600, 300), 0);
    layer->endFullResolution (app->getSourceImage(), &full);
    EXPECT_EQ (strokesAt (addon, Mode::finishedStrokes, 150, 112), 0);

    push ("invertButton2");
    EXPECT_EQ (addon.fillState, 1);
    EXPECT_EQ (strokesAt (addon, Mode::finishedStrokes, 200, 100), 255);
    expectToLiveWithoutControls (addon);
    EXPECT_EQ (addon.strokes.size(), 2u);
    push ("clearButton1");
    EXPECT_TRUE (addon.strokes.empty() && addon.fillState == 0);
}

TEST_F (Addons, ThePageVariantKeepsItsSettingsWithinTheirLimits)
{
    auto& addon = addLayerWith<BrushPointListAddonEffectUI> (0);
    EXPECT_FALSE (addon.keyPressed ('e'));
    EXPECT_TRUE (addon.keyPressed ('['));
    EXPECT_EQ (control<Slider> ("manualBrushSizeSlider02").getValue(), 95);
    control<SxLabelSliderPro> ("manualBrushOpacitySlider02").numberFocusLost ({}, 50);
    EXPECT_EQ (addon.brushOffTool->brushOpacity, 0.5f);
    dragOnView ({ 50, 100 }, { 250, 100 });
    EXPECT_EQ (addon.strokes.at (0).strokeStyle, 1);
    push ("resetToolButton");
    EXPECT_TRUE (addon.strokes.empty() && addon.brushOffTool->linePoints.empty());

    auto set = saved();
    EXPECT_EQ (set.getValue ("RavelleBrushBrushSize") + set.getValue ("RavelleBrushSelectedTool"), "951");

    set.setValue ("RavelleBrushBrushSize", "1e30");
    set.setValue ("RavelleBrushBrushOpacity", "-4");
    set.setValue ("RavelleBrushSelectedTool", "77");
    layer->loadFromPropertySet (set, {});
    EXPECT_EQ (std::tuple (addon.sharedBrushSize, addon.sharedBrushOpacity, addon.selectedTool),
               std::tuple (250, 0, 1));
    expectToLiveWithoutControls (addon);
    EXPECT_TRUE (addon.brushOffTool->isActive());
}

TEST_F (Addons, EllipsesAddUpInTheMaskOfEachRender)
{
    auto& addon = addLayerWith<EllipseAddon>();
    EXPECT_FALSE (control<Button> ("removeEllipseTool").isEnabled());
    push ("addEllipseTool");
    dragOnView ({ 150, 100 }, { 60, 60 });
    push ("addEllipseTool");
    dragOnView ({ 150, 100 }, { 230, 140 });
    ASSERT_EQ (addon.ellipses.size(), 2u);

    for (const bool inverted : { false, true })
    {
        LayerRenderParams request { &full };
        layer->beginFullResolution (app->getSourceImage(), &full);
        layer->render (request);
        layer->endFullResolution (app->getSourceImage(), &full);
        EXPECT_NEAR (byteAt (*addon.detailMask, 180, 180), inverted ? 255 : 0, 4);
        EXPECT_NEAR (byteAt (*addon.detailMask, 690, 420), inverted ? 255 : 0, 4);
        EXPECT_NEAR (byteAt (*addon.detailMask, 850, 30), inverted ? 0 : 255, 4);
        push ("invertEllipseButton");
    }

    push ("removeEllipseTool");
    addon.deselectAll();
    push ("removeEllipseTool"); // none is selected
    addon.ellipses.at (0).angle = 0;
    SxImageAlphaByte mask (300, 200);
    addon.renderMask (mask);
    EXPECT_NEAR (byteAt (mask, 120, 60), 206.5, 1.5); // on the outline

    for (int i = 0; i < 5; ++i)
        push ("addEllipseTool");

    EXPECT_EQ (addon.ellipses.size(), 4u);
    EXPECT_FALSE (control<Button> ("addEllipseTool").isEnabled());
    expectToLiveWithoutControls (addon);
}

TEST_F (Addons, EllipsesAreStoredOnASquareAndDamagedOnesLeftOut)
{
    auto& addon = addLayerWith<EllipseAddon>();
    EXPECT_FALSE (saved().containsKey ("numberEllipses"));
    addon.ellipses = EllipseOwner().ellipses;
    auto set = saved();
    EXPECT_EQ (set.getValue ("ellipseYValue") + " " + set.getValue ("ellipseRadiusXValue1"), "500 100");

    set.setIntValue ("numberEllipses", 2000000000);
    set.setValue ("ellipseXValue1", "3e38");
    set.setValue ("ellipseRadiusXValue2", "5");
    layer->loadFromPropertySet (set, {});
    ASSERT_EQ (addon.ellipses.size(), 2u);
    EXPECT_TRUE (isNear (addon.ellipses[0].center, 100, 100) && isNear (addon.ellipses[0].radius, 70, 50));
    EXPECT_EQ (addon.ellipses[0].angle, 0.5);
    EXPECT_LT (addon.ellipses[1].center.x, 1.0e6);
}

struct PickObserver : RavelleBrushPointListAddon::Observer
{
    void colourPicked (SxEyeDropperTool*, const SxPoint& point, bool) override { picked = point; }
    SxPoint picked;
};

TEST_F (Addons, TheColourBrushKeepsItsColourAndItsTool)
{
    app->showsToolTab = false;
    PickObserver observer;
    auto& addon = addLayerWith<RavelleBrushPointListAddon> (0);
    addon.strokeObserver = &observer;

    auto& picker = control<SxColorPicker> ("RavelleBrushColorPickerColor");
    picker.callback->colourChanged (&picker, { 255, 10, 20, 30 });
    EXPECT_EQ (app->getUserSettings()->getIntValue ("BrushAddonColor.green"), 20);
    dragOnView ({ 50, 100 }, { 250, 100 });
    EXPECT_EQ (addon.strokes.at (0).mColor, SxRgbaPixel (255, 10, 20, 30));
    EXPECT_EQ (addon.strokes[0].pointDiameters, std::vector<float> (9, 120));
    EXPECT_GT (strokesAt (addon, 0, 150, 100), 250);

    EXPECT_TRUE (addon.isPaintToolSelected() && ! addon.isEraseToolSelected());
    control<SxLabelSliderPro> ("manualBrushSizeSlider01").numberFocusLost ({}, 77);
    EXPECT_EQ (addon.brushOffTool->brushSize, 77);

    addon.keyPressed ('I');
    dragOnView ({ 5, 5 }, { 20, 30 });
    EXPECT_TRUE (isNear (observer.picked, 20, 30));
    EXPECT_TRUE (control<Slider> ("hueVarianceSlider").isShowing());

    auto set = saved();
    set.setValue ("brushColor.red", 300.0);
    set.setValue ("SxLabelColorPickerWithColorHistoryPaletteName", "");
    layer->loadFromPropertySet (set, {});
    EXPECT_EQ (addon.currentColour, SxRgbaPixel (255, 44, 20, 30));
    EXPECT_EQ (addon.paletteLabelText, "Color Palette : ");

    push ("resetToolButton");
    EXPECT_TRUE (addon.strokes.empty());
    expectToLiveWithoutControls (addon);
    EXPECT_TRUE (addon.eyeDropperTool->isActive());
    addon.strokeObserver = nullptr;
}

TEST_F (Addons, TheColorizeBrushHasItsOwnStyleAndWorkingOptions)
{
    auto& addon = addLayerWith<RavelleColorizeBrushPointListAddon> (0);
    EXPECT_EQ (findControl (*app, "RavelleBrushColorPicker"), nullptr);
    control<Slider> ("manualBrushOpacitySlider").setValue (0.5, sendNotificationSync);

    for (const auto& [from, key, to] :
         { std::tuple (60, '[', 48), { 48, '[', 42 }, { 8, '[', 5 }, { 245, ']', 250 }, { 45, ']', 51 } })
    {
        control<Slider> ("manualBrushSizeSlider").setValue (from, sendNotificationSync);
        EXPECT_TRUE (addon.keyPressed (key));
        EXPECT_EQ (addon.brushOffTool->brushSize, to);
        EXPECT_EQ (control<Slider> ("manualBrushSizeSlider").getValue(), to);
    }

    dragOnView ({ 50, 100 }, { 250, 100 });
    EXPECT_EQ (addon.strokes.at (0).mOpacity, 0.5f);

    for (const int style : { 2, 1, 2 })
    {
        EXPECT_EQ (addon.strokes[0].strokeStyle, style);
        addon.invertStrokes();
    }

    layer->beginFullResolution (app->getSourceImage(), &full);
    EXPECT_EQ (addon.strokes[0].pointDiameters.at (0), 153);
    layer->endFullResolution (app->getSourceImage(), &full);

    addon.strokes[0].mLine = { { -3.0e38f, 0 }, { 3.0e38f, 0 } };
    addon.strokes[0].mDiameter = 1.0e-30f;
    EXPECT_EQ (strokesAt (addon, 0, 150, 100), 0);
}

TEST (RavelleStroke, ComesBackFromItsStoredFormAndSurvivesDamage)
{
    SxRavelleStroke stroke, loaded;
    stroke.mLine = { { 1, 2 }, { 3, 4 }, { 5, 6 } };
    stroke.pointDiameters = { 40, 40, 60 };
    stroke.colourMaskColours = { { 1, 2, 3, 4 } };
    stroke.hueVariance = 0.25f;

    SxPropertySet parent;
    stroke.saveToPropertySet (parent, "s");
    loaded.loadFromPropertySet (parent, "s");
    EXPECT_EQ (loaded.pointDiameters, stroke.pointDiameters);
    EXPECT_EQ (loaded.colourMaskColours, stroke.colourMaskColours);
    EXPECT_EQ (loaded.hueVariance, 0.25f);

    auto set = parent.getPropertySetValue ("s");
    EXPECT_EQ (set.getIntValue ("colorMaskColor0.green"), 3);
    set.setIntValue ("count", 2000000000);

    const auto loadWith = [&] (const String& diameters)
    {
        set.setValue ("brushDiameterList", diameters);
        parent.setPropertySetValue ("s", set);
        loaded.loadFromPropertySet (parent, "s");
        EXPECT_LT (loaded.colourMaskColours.size(), 30u);
        return loaded.pointDiameters;
    };

    const uint8 block[] = { 255, 255, 255, 127, 0, 0, 0x20, 0x42, 0, 0, 0x20, 0x42 }; // far too many, 40, 40

    for (size_t length = 1; length <= sizeof (block); ++length)
        EXPECT_EQ (loadWith (MemoryBlock (block, length).toBase64Encoding()),
                   std::vector<float> (length < 8 ? 0 : length / 4 - 1, 40));

    EXPECT_EQ (loadWith ({}), std::vector<float> (3, 10));
}
}
