#pragma once

#include "framework/layers/LayerManager.h"
#include "framework/layers/StaticImageLayer.h"
#include "framework/widgets/Stage.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/tabs/SxMainTabComponent.h"
#include "studio/sheets/KelvaneEffect.h"
#include "studio/sheets/SheetHost.h"

/** The column beside the canvas with the inspector of one sheet, in the place of the main component. */
class InspectorStage : public Stage, public SheetHost, public LayerCallback
{
public:
    explicit InspectorStage (SheetKind kind, int height = 640)
        : Stage (256, height)
        , canvas (makeRef<SxImageRgbaBytes> (297, 210))
    {
        auto base = std::make_unique<StaticImageLayer>();
        base->image = canvas.get();
        stack.insertLayer (std::move (base), 0);

        auto newSheet = std::make_unique<KelvaneEffect> (kind);
        sheet = newSheet.get();
        sheet->layerCallback = this;
        sheet->layerManager = &stack;
        sheet->sourceImageChanged (canvas.get());
        stack.insertLayer (std::move (newSheet), -1);
    }

    ~InspectorStage() override { stack.clearLayers(); }

    /** As the main component does when a layer is selected. */
    void showInspector()
    {
        sheet->buildEffectUI();
        auto* page = sheet->getTabComponents().front();
        main.addAndMakeVisible (page);
        setRelativeBounds (*page, "0, 0, left + parent.width, top + parent.height");
    }

    void deleteSheet() { stack.removeLayer (std::exchange (sheet, nullptr)); }

    template <class Control>
    void forEach (const std::function<void (Control&)>& action, Component* parent = nullptr)
    {
        for (auto* child : (parent != nullptr ? parent : &main)->getChildren())
        {
            if (auto* control = dynamic_cast<Control*> (child))
                action (*control);

            forEach<Control> (action, child);
        }
    }

    /** The first control of that class with that name; null when there is none. */
    template <class Control>
    Control* find (const String& name)
    {
        Control* found = nullptr;
        forEach<Control> (
            [&] (Control& control)
            {
                if (found == nullptr && control.getName() == name)
                    found = &control;
            });
        return found;
    }

    double getPageWidthMM() const override { return 297; }
    double getPageHeightMM() const override { return 210; }
    bool showsInches() const override { return inches; }
    SxRef<SxImageRgbaBytes> getUndoImageAsset (const String&) override { return nullptr; }
    void addUndoImageAsset (const String&, SxRef<SxImageRgbaBytes>) override {}
    void recordSelectionInCurrentState() override {}
    double getCommonBridgeWidth() override { return bridgeWidth; }
    CommonBridges getCommonBridgesMode (KelvaneTextSheet* settings) override
    {
        if (settings != nullptr)
            *settings = bridgeSettings;

        return commonBridges;
    }

    void openDesignEditor (KelvaneEffect*) override { called ("design editor"); }
    void openCutoutEditor() override { called ("cutout editor"); }
    void openVectorizeWizard (KelvaneEffect* target) override { called (target != nullptr ? "replace" : "new"); }
    bool generateBridgesForAllSheets (int mode) override { return called ("bridges " + String (mode)); }
    bool resizeBridgesForAllSheets (double width) override { return called ("width " + String (width)); }

    void pushUndoState() override
    {
        ++undoStates;

        if (rebuildsInspector)
            showInspector();
    }

    SxImageRgbaBytes* getSourceImage() override { return canvas.get(); }
    void setActiveTool (SxTool*) override {}

    KelvaneEffect* sheet;
    StringArray calls;
    int undoStates = 0;
    bool inches = false;
    CommonBridges commonBridges = CommonBridges::automatic;
    double bridgeWidth = 1;
    KelvaneTextSheet bridgeSettings;
    bool rebuildsInspector = false;

private:
    bool called (const String& call)
    {
        calls.add (call);

        if (rebuildsInspector)
            showInspector();

        return true;
    }

    SxRef<SxImageRgbaBytes> canvas;
    LayerManager stack;
};
