#include "PaintedLayer.h"
#include "framework/layers/AddonCallback.h"
#include "framework/layers/LayerManager.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/host/LayerCallback.h"

#include <gtest/gtest.h>

namespace
{
class CountingAddon : public AddonCallback
{
public:
    CountingAddon (Layer* layer, int& living)
        : AddonCallback (layer)
        , count (living)
    {
        ++count;
    }

    ~CountingAddon() override { --count; }

    bool controlChanged (Component*) override { return false; }
    void attach (Layer*) override { attachedFlag = true; }
    void loadFromPropertySet (SxPropertySet&, LayerSaveOptions) override {}
    void saveToPropertySet (SxPropertySet&, LayerSaveOptions) override {}
    void sourceImageChanged (SxImageRgbaBytes*, bool) override {}
    void destroyEffectUI() override {}
    void beginFullResolution (SxImageRgbaBytes*, SxImageRgbaBytes*) override {}
    void endFullResolution (SxImageRgbaBytes*, SxImageRgbaBytes*) override {}

    int& count;
};

class CountingTool : public SxTool
{
public:
    explicit CountingTool (int& living)
        : SxTool ("tool", {}, {}, {})
        , count (living)
    {
        ++count;
    }

    ~CountingTool() override { --count; }

    int& count;
};

class DocumentDouble : public LayerCallback
{
public:
    void pushUndoState() override {}
    SxImageRgbaBytes* getSourceImage() override { return nullptr; }

    void setActiveTool (SxTool* tool) override
    {
        if (tool == nullptr)
            ++switchedOff;
    }

    int switchedOff = 0;
};
}

TEST (Layer, OwnsItsAddonsToolsAndPages)
{
    int living = 0;
    DocumentDouble document;

    {
        Layer layer;
        layer.layerCallback = &document;
        new CountingAddon (&layer, living);
        new CountingAddon (&layer, living);

        auto* first = new CountingTool (living);
        auto* second = new CountingTool (living);
        layer.addTool (first, true);
        layer.addTool (second, true);
        EXPECT_EQ (layer.getActiveTool(), first);

        layer.removeTool (first);
        EXPECT_EQ (layer.getActiveTool(), second);
        delete first;

        layer.buildEffectUI();
        EXPECT_TRUE (layer.addons[0]->attachedFlag);
        second->setActive (true);
        layer.addTool (second, false); // a tool may be listed twice
        layer.removeTool (second);
        layer.addTool (second, true);

        layer.buildEffectUI();
        EXPECT_EQ (layer.getTabComponents().size(), 1u);
        EXPECT_EQ (document.switchedOff, 1);
        EXPECT_FALSE (layer.hasTools());
        EXPECT_EQ (living, 2);

        auto* listedTwice = new CountingTool (living);
        layer.addTool (listedTwice, true);
        layer.addTool (listedTwice, true);
    }

    EXPECT_EQ (living, 0);
}

TEST (Layer, ReportsAChangeOnceAndOnlyFromTheStack)
{
    DirtyArea dirty;
    LayerManager manager;
    manager.callback = &dirty;

    auto newLayer = std::make_unique<PaintedLayer>();
    auto* const layer = newLayer.get();
    layer->layerManager = &manager;
    layer->appendSubLayer (std::make_unique<PaintedLayer>());
    layer->subLayers[0]->appendSubLayer (std::make_unique<PaintedLayer>());
    auto* const innermost = layer->subLayers[0]->subLayers[0];

    innermost->settingsChanged();
    EXPECT_EQ (dirty.reports, 0);

    manager.insertLayer (std::move (newLayer), 0);
    layer->setNeedsRender (false);
    innermost->settingsChanged();
    EXPECT_EQ (dirty.reports, 1);
    EXPECT_EQ (dirty.lastLayer, layer);
    EXPECT_TRUE (layer->needsRender());
    EXPECT_EQ (layer->getDisplayName(), "PaintedLayer");
}
