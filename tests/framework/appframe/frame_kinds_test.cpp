#include "TestFrame.h"

#include "framework/appframe/files/SettingsFile.h"
#include "framework/layers/LayerManager.h"
#include "framework/platform/ParentProcess.h"
#include "framework/presets/PresetFolders.h"
#include "framework/presets/PresetImageList.h"
#include "framework/presets/PresetImageListButton.h"
#include "framework/presets/PresetManagerCategory.h"
#include "framework/presets/PresetSegmentController.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"

// The frame as other products than ours set it up.

namespace
{
struct DarkLayer : ColourLayer
{
    DarkLayer() { red = 50; }
    String getTypeName() override { return "Dark"; }
    std::unique_ptr<Layer> createInstance() override { return std::make_unique<DarkLayer>(); }
};

/** No layer stack: one effect at a time, chosen in the preset bar. */
struct PlainComponent : TestComponent
{
    bool isLayeredFrame() const override { return false; }

    void createEffects() override
    {
        TestComponent::createEffects();
        auto* prototype = new DarkLayer();
        addLayerPrototype (prototype);
        registerEffect (prototype);
    }
};

struct PlainFrame : Frame
{
    PlainFrame()
        : Frame (std::make_unique<PlainComponent>)
    {
        newDocument (200, 100);
    }

    ColourLayer& getEffect() const { return dynamic_cast<ColourLayer&> (*app->layerManager->getFirstEffectLayer()); }

    int getShownRed() const
    {
        finishWork();
        return app->previewImage->getPixel (5, 5).red;
    }
};

struct ProjectsComponent : TestComponent
{
    bool usesPresetCategories() const override { return true; }
    bool hasProjectsPresetCategory() const override { return true; }
};

struct FrameWithProjects : Frame
{
    FrameWithProjects()
        : Frame (std::make_unique<ProjectsComponent>)
    {
    }
};

struct FrameOfAHost : Frame
{
    static std::unique_ptr<TestComponent> makeComponent()
    {
        openSettingsFile ("Frame Test")->setValue ("pluginHosts", getParentProcessName() + "=3");
        return std::make_unique<TestComponent>();
    }

    FrameOfAHost()
        : Frame (makeComponent)
    {
    }
};
}

TEST_F (PlainFrame, putsOneEffectInThePlaceOfAnother)
{
    auto& bar = *app->presetManager;
    EXPECT_EQ (app->layerController, nullptr);
    EXPECT_EQ (getShownRed(), 200);

    bar.applicationRow->tabs[1].button->triggerClick();
    ASSERT_TRUE (waitUntil ([this] { return app->getCurrentEffectName() == "Dark"; }));
    EXPECT_EQ (getShownRed(), 50);
    EXPECT_EQ (app->layerManager->getLayers().size(), 2u);
    EXPECT_EQ (app->getUserSettings()->getIntValue ("LastCategory"), 1);
    EXPECT_EQ (bar.categoryRow->tabs[0].label->getText(), "Dark");
    EXPECT_EQ (bar.getCategoryFolder(), getEffectPresetsFolder().getChildFile ("Dark"));

    // The tab of the effect gives a fresh one.
    getEffect().red = 60;
    app->selectCategory (0);
    EXPECT_EQ (getShownRed(), 50);

    app->setSelectedCategoryByName ("Nothing", 0, true);
    EXPECT_EQ (getShownRed(), 50);
    app->setSelectedCategoryByName ("Colour", 0, true);
    EXPECT_EQ (getShownRed(), 200);
    app->undo();
    EXPECT_EQ (getShownRed(), 50);
}

TEST_F (PlainFrame, showsEachPresetOnThePictureAndAppliesItAtOnce)
{
    getEffect().red = 99;
    app->nameEntered ("Mine", nullptr);
    getEffect().red = 1;
    auto& buttons = app->presetManager->presetList->presetButtons;
    ASSERT_EQ (buttons.size(), 1u);

    // The stored thumbnail is square.
    app->startPresetThumbnails (1);
    ASSERT_TRUE (waitUntil ([&] { return buttons[0]->getPicture().getHeight() < 200; }));
    EXPECT_EQ (buttons[0]->getPicture().getPixelAt (5, 5), Colour (99, 0, 0));

    finishWork();
    app->applyRandomPreset();
    EXPECT_EQ (getEffect().red, 99);
}

TEST_F (PlainFrame, leavesSelectAllToTheTool)
{
    struct Tool : SxTool
    {
        using SxTool::SxTool;

        bool canvasKeyPressed (const KeyPress& key) override { return keys.add (key), true; }

        Array<KeyPress> keys;
    } tool ("tool", {}, {}, {});

    app->setActiveTool (&tool);
    app->getCommandManager().invokeDirectly (selectAllCommand, false);
    app->setActiveTool (nullptr);
    app->getCommandManager().invokeDirectly (selectAllCommand, false);
    EXPECT_EQ (tool.keys, Array<KeyPress> (KeyPress ('A', ModifierKeys::commandModifier, 0)));
}

TEST_F (PlainFrame, opensTheFirstOfTheDroppedPictures)
{
    const auto file = folder.getChildFile ("dropped.png");
    PNGImageFormat().writeImageToStream (Image (Image::RGB, 90, 70, true), *file.createOutputStream());

    // As in a product that is not built on the frame with layers.
    app->GenericAppComponent::filesDropped ({}, 0, 0);
    app->GenericAppComponent::filesDropped ({ file.getFullPathName(), "/none.png" }, 0, 0);
    EXPECT_TRUE (waitUntil ([this] { return app->originalImage != nullptr && app->originalImage->width == 90; }));
    finishWork();
}

TEST_F (PlainFrame, letsTheRandomizeButtonGlowUntilTheHintIsHidden)
{
    auto& caption = *dynamic_cast<SxRoundRectangleButton&> (*app->randomizeButton).getCaptionLabel();
    app->showRandomizeHint();
    EXPECT_TRUE (waitUntil ([&] { return caption.findColour (Label::textColourId).getSaturation() > 0.1f; }));
    app->hideRandomizeHint();
    EXPECT_EQ (caption.findColour (Label::textColourId), Colour (250, 250, 250));
}

TEST_F (PlainFrame, clearsTheWayForAnExclusivePanel)
{
    Component panel;
    app->presetManager->setExpanded (true, false);
    ASSERT_TRUE (app->presetManager->isExpanded());

    app->beginExclusivePanel (&panel);
    EXPECT_FALSE (app->presetManager->isExpanded());
    EXPECT_FALSE (app->randomizeButton->isEnabled());
    app->endExclusivePanel();
    EXPECT_TRUE (app->randomizeButton->isEnabled());
}

TEST_F (FrameWithProjects, savesAndOpensThemInThePresetBar)
{
    auto& bar = dynamic_cast<PresetManagerCategory&> (*app->presetManager);
    newDocument (120, 60);
    bar.nameEntered ("Gift", nullptr);
    ASSERT_TRUE (waitUntil ([&] { return bar.presetList->presetFiles.size() == 1; }));

    newDocument (50, 50);
    bar.applyPreset (getEffectPresetsFolder().getChildFile ("Projects/Gift.test").getFullPathName());
    finishWork();
    EXPECT_EQ (app->originalImage->width, 120);
}

TEST_F (FrameOfAHost, asksAgainAfterASaveThatWasCancelled)
{
    newDocument (30, 20);
    dialogs->file = File();

    for (int round = 0; round < 2; ++round)
    {
        EXPECT_FALSE (app->confirmQuit());
        auto* prompt = Component::getCurrentlyModalComponent();
        ASSERT_NE (prompt, nullptr);
        ASSERT_TRUE (waitUntil ([=] { return prompt->getPositioner() != nullptr; }));
        prompt->keyPressed (KeyPress (KeyPress::returnKey));
        ASSERT_TRUE (waitUntil ([this] { return ! dialogs->shown.isEmpty(); }));
        EXPECT_EQ (dialogs->takeShown(), StringArray ("Save Photo"));
    }
}

TEST_F (FrameOfAHost, asksBeforeItQuitsAndAgainAfterCancel)
{
    EXPECT_FALSE (app->isInterestedInFileDrag ({ "/a.png" }));

    for (int round = 0; round < 2; ++round)
    {
        EXPECT_FALSE (app->confirmQuit() || app->confirmQuit());
        ASSERT_EQ (Component::getNumCurrentlyModalComponents(), 1);

        // It takes no answer while it slides in.
        auto* prompt = Component::getCurrentlyModalComponent();
        ASSERT_TRUE (waitUntil ([=] { return prompt->getPositioner() != nullptr; }));
        prompt->keyPressed (KeyPress (KeyPress::escapeKey));
        ASSERT_TRUE (waitUntil ([] { return Component::getNumCurrentlyModalComponents() == 0; }));
        EXPECT_FALSE (app->isQuitRequested());
    }
}
