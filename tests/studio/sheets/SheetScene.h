#pragma once

#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerManagerCallback.h"
#include "framework/layers/LayerStorage.h"
#include "framework/layers/StaticImageLayer.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"
#include "studio/sheets/KelvaneEffect.h"
#include "studio/sheets/SheetHost.h"

#include <gtest/gtest.h>

/** A page with its layer stack, in the place of the main component. */
class SheetScene : public testing::Test,
                   public AppHost,
                   public SheetHost,
                   public LayerCallback,
                   public LayerManagerCallback
{
public:
    SheetScene()
    {
        AppHost::setInstance (this);
        registerLayerClassPrototype (&prototype);
        stack.callback = this;
        setCanvas (594, 420);
    }

    ~SheetScene() override
    {
        stack.clearLayers();
        clearLayerClassPrototypes();
        AppHost::setInstance (nullptr);
    }

    /** Puts an opaque grey picture of that size under the layers. */
    void setCanvas (int width, int height)
    {
        canvas = makeRef<SxImageRgbaBytes> (width, height);
        canvas->fill ({ 255, 200, 200, 200 });

        if (auto* base = stack.getBaseImageLayer())
        {
            base->image = canvas.get();
            base->setNeedsRender (true);
        }
        else
        {
            auto layer = std::make_unique<StaticImageLayer>();
            layer->image = canvas.get();
            stack.insertLayer (std::move (layer), 0);
        }
    }

    KelvaneEffect& add (SheetKind kind)
    {
        auto newSheet = std::make_unique<KelvaneEffect> (kind);
        auto* const sheet = newSheet.get();
        sheet->layerCallback = this;
        sheet->layerManager = &stack;
        sheet->sourceImageChanged (canvas.get());
        stack.insertLayer (std::move (newSheet), -1);
        return *sheet;
    }

    /** A Design sheet that covers the page, with a frame and an ellipse that touches it. */
    KelvaneEffect& addDesign (Colour colour = Colours::orange)
    {
        KelvaneDesign design;
        design.fullSheet = false;
        design.colour = colour;
        auto ellipse = makeDesignItem (KelvaneDesignItem::shapeItem, design.widthMM, design.heightMM);
        ellipse.setShape (3);
        ellipse.placement.scale = { 0.5f, 1.0f };
        ellipse.placement.updateCorners();
        design.items.push_back (ellipse);

        auto& sheet = add (SheetKind::design);
        sheet.applyBuiltDesign (design, design.buildSheet(), false);
        EXPECT_TRUE (sheet.buildResult.isUsable()) << sheet.buildResult.error;
        return sheet;
    }

    LayerCallback* getLayerCallback() override { return this; }
    double getPageWidthMM() const override { return pageWidthMM; }
    double getPageHeightMM() const override { return pageHeightMM; }
    bool showsInches() const override { return false; }

    SxRef<SxImageRgbaBytes> getUndoImageAsset (const String& name) override { return assets[name]; }
    void addUndoImageAsset (const String& name, SxRef<SxImageRgbaBytes> image) override
    {
        assets.emplace (name, image);
    }

    void recordSelectionInCurrentState() override {}
    void openDesignEditor (KelvaneEffect*) override {}
    void openCutoutEditor() override {}
    void openVectorizeWizard (KelvaneEffect*) override {}
    CommonBridges getCommonBridgesMode (KelvaneTextSheet*) override { return CommonBridges::noSheets; }
    double getCommonBridgeWidth() override { return 0; }
    bool generateBridgesForAllSheets (int) override { return false; }
    bool resizeBridgesForAllSheets (double) override { return false; }

    void pushUndoState() override { ++undoStates; }
    SxImageRgbaBytes* getSourceImage() override { return canvas.get(); }
    void setActiveTool (SxTool*) override {}

    void layersChanged (Layer*, const SxRect* area) override { lastChange = area != nullptr ? *area : SxRect(); }

    double pageWidthMM = 297, pageHeightMM = 210;
    SxRef<SxImageRgbaBytes> canvas;
    LayerManager stack;
    std::map<String, SxRef<SxImageRgbaBytes>> assets;
    int undoStates = 0;
    SxRect lastChange; // unset: everything

private:
    KelvaneEffect prototype { SheetKind::vector };
};
