#pragma once

#include "framework/appframe/GenericAppComponentLayers.h"
#include "framework/appframe/application/TamsoMainWindow.h"
#include "framework/core/SxRect.h"
#include "framework/layers/Layer.h"
#include "support/EventLoop.h"
#include "support/TestDialogs.h"

#include <gtest/gtest.h>

/** A layer that fills the left part of the picture with a colour of its own. */
class ColourLayer : public Layer
{
public:
    String getTypeName() override { return "Colour"; }
    std::unique_ptr<Layer> createInstance() override { return std::make_unique<ColourLayer>(); }
    void render (LayerRenderParams&) override;
    void saveToPropertySet (SxPropertySet&, LayerSaveOptions) override;
    void loadFromPropertySet (SxPropertySet&, LayerSaveOptions) override;

    int red = 200;
};

/** The smallest product: a layered frame with one kind of layer. */
class TestComponent : public GenericAppComponentLayers
{
public:
    String getProductDisplayName() const override { return "Frame Test"; }
    String getProjectFileExtension() const override { return "test"; }
    bool isLayeredFrame() const override { return true; }
    bool hasProjectCommands() const override { return true; }
    bool docksPresetBar() const override { return true; }
    bool hasToolTab() const override { return showsToolTab; }
    bool usesCompressedPresetFormat() const override { return true; }
    bool promptsToSaveBeforeOpen() const override { return true; }
    SxRect getMaximumWorkingSize() const override
    {
        return workingSize.value_or (GenericAppComponentLayers::getMaximumWorkingSize());
    }
    void createEffects() override;
    void openProjectWithPrompt (const File&) override;
    using GenericAppComponentLayers::shareController;

    bool showsToolTab = true;
    std::optional<SxRect> workingSize;
};

/** A window with the test component, a home folder of its own, and answered dialogs. */
class Frame : public testing::Test
{
protected:
    explicit Frame (std::function<std::unique_ptr<TestComponent>()> makeComponent = std::make_unique<TestComponent>);
    ~Frame() override;

    static void runMessages (int milliseconds = 50) { runFor (milliseconds); }

    /** Until the preview is drawn and nothing is being loaded. */
    void finishWork() const;

    /** Opens a new picture of that size, black with a white left half, with one layer on it. */
    void newDocument (int width, int height);

    const File folder;
    TestDialogs* dialogs;
    std::unique_ptr<TestComponent> app;
    std::unique_ptr<TamsoMainWindow> window;
};
