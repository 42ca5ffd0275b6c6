#pragma once

#include "TestFrame.h"
#include "ToolOwners.h"
#include "dormant/extras/addons/BrushAddon.h"
#include "dormant/extras/addons/BrushPointListAddonEffectUI.h"
#include "dormant/extras/addons/EllipseAddon.h"
#include "dormant/extras/addons/RavelleBrushPointListAddon.h"
#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/appframe/panels/SxToolTabController.h"
#include "framework/layers/LayerManager.h"
#include "framework/widgets/tabs/SxMainTabComponent.h"
#include "support/TestView.h"

/** A layer that gives its settings page to the add-ons that fill one. */
struct AddonLayer : ColourLayer
{
    /** On the preview's thread, as a real effect would. */
    void render (LayerRenderParams& request) override
    {
        ColourLayer::render (request);
        SxImageAlphaByte mask (request.input->width, request.input->height);

        for (auto* addon : addons)
            if (auto* brushes = dynamic_cast<LineBrushAddon*> (addon))
                brushes->renderMask (mask, LineBrushAddon::everything);

        if (alsoRenders != nullptr)
            alsoRenders();
    }

    void buildEffectUI() override
    {
        Layer::buildEffectUI();

        for (auto* addon : addons)
        {
            if (auto* brushes = dynamic_cast<BrushPointListAddonEffectUI*> (addon))
                brushes->buildEffectUI (tabComponents[0]);

            if (auto* colourBrushes = dynamic_cast<RavelleBrushPointListAddon*> (addon))
                colourBrushes->buildEffectUI (tabComponents[0]);
        }

        tabComponents[0]->layoutControls();
    }

    std::function<void()> alsoRenders;
};

/** The real main component with a picture of 300 x 200, shown at twice its size and moved. */
struct AddonFrame : Frame
{
    AddonFrame()
    {
        BrushAddon::sharedBrushSize = BrushPointListAddon::sharedBrushSize =
            RavelleBrushPointListAddon::sharedBrushSize = 120;
        BrushPointListAddon::sharedBrushOpacity = RavelleBrushPointListAddon::sharedBrushOpacity = 1;
        RavelleBrushPointListAddon::selectedTool = 0;

        app->workingSize = SxRect (0, 0, 300, 200);
        newDocument (300, 200);
        view = app->documentView;
        view->setZoomAndOffset (places.zoom, places.offset);
    }

    /** On a new top layer, which is selected and shows its controls. */
    template <class Addon, class... Arguments>
    Addon& addLayerWith (Arguments... arguments)
    {
        auto newLayer = std::make_unique<AddonLayer>();
        layer = newLayer.get();
        layer->layerCallback = app.get();
        auto* addon = new Addon (layer, arguments...);
        layer->sourceImageChanged (app->getSourceImage());
        app->layerManager->insertLayer (std::move (newLayer), (int) app->layerManager->getLayers().size());
        app->layerManager->selectLayer (layer, true);
        app->showLayerControls (layer);
        app->setActiveTool (layer->getActiveTool());
        finishWork();
        return *addon;
    }

    /** Between points of the picture, in steps of a tenth. */
    void dragOnView (Point<float> from, Point<float> to, bool releases = true)
    {
        const auto eventAt = [this] (Point<float> p) { return places.event (places.at (p.x, p.y)); };
        view->mouseDown (eventAt (from));

        for (int i = 1; i <= 10; ++i)
            view->mouseDrag (eventAt (from + (to - from) * (float) i / 10.0f));

        if (releases)
            view->mouseUp (eventAt (to));

        finishWork();
    }

    /** In the window or in the options of one of the layer's tools. */
    template <class Kind>
    Kind& control (const String& name)
    {
        auto* found = findControl<Kind> (*app, name);

        for (auto* tool : layer->tools)
            found = found != nullptr ? found : findControl<Kind> (*tool->toolUIComponent, name);

        return found != nullptr ? *found : throw std::runtime_error ("no " + name.toStdString());
    }

    void push (const String& buttonName)
    {
        control<Button> (buttonName).triggerClick();
        finishWork();
    }

    TestView places { 2.0f, { 30, 50 } };
    GenericAppDocument* view;
    AddonLayer* layer = nullptr;
};
