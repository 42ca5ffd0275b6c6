#include "framework/appframe/GenericAppComponent.h"

#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/appframe/panels/SxToolTabController.h"
#include "framework/layers/Layer.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerStorage.h"
#include "framework/layers/SubLayer.h"
#include "framework/presets/PresetManager.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"
#include "framework/widgets/host/WaitForPreview.h"
#include "framework/widgets/tabs/SxMainTabController.h"

// The kinds of layer that the frame offers, the one active tool, and the inspector.

void GenericAppComponent::addLayerPrototype (Layer* prototype)
{
    prototypes.emplace_back (prototype);
    registerLayerClassPrototype (prototype);
}

void GenericAppComponent::registerEffect (Layer* prototype)
{
    effects.push_back ({ prototype->getTypeName(), {}, { prototype }, {} });
}

std::vector<Layer*> GenericAppComponent::getCurrentEffectEntry() const
{
    return isPositiveAndBelow (currentEffect, (int) effects.size()) ? effects[(size_t) currentEffect].layers
                                                                    : std::vector<Layer*>();
}

String GenericAppComponent::getCurrentEffectName() const
{
    return isPositiveAndBelow (currentEffect, (int) effects.size()) ? effects[(size_t) currentEffect].name : String();
}

Image GenericAppComponent::getCurrentEffectIcon() const
{
    return isPositiveAndBelow (currentEffect, (int) effects.size()) ? effects[(size_t) currentEffect].icon : Image();
}

void GenericAppComponent::resetEffect()
{
    const auto layers = getCurrentEffectEntry();

    if (! layers.empty())
        applyEffectLayer (layers.front(), false);
}

void GenericAppComponent::applyEffectLayer (Layer* prototype, bool recordUndo)
{
    if (prototype == nullptr || layerManager->getBaseImageLayer() == nullptr)
        return;

    if (! isLayeredFrame())
    {
        clearCanvas();

        while (auto* old = layerManager->getFirstEffectLayer())
            layerManager->removeLayer (old);
    }

    auto newLayer = createLayer (prototype);
    auto* const layer = newLayer.get();
    layerManager->insertLayer (std::move (newLayer), -1);

    if (layerController != nullptr)
    {
        layerController->updateComponent();
        layerController->selectLayer (layer, false);
    }
    else
    {
        layerManager->selectLayer (layer, true);
        showLayerControls (layer);
    }

    renderPreview();

    if (recordUndo)
        pushUndoState();
}

std::unique_ptr<Layer> GenericAppComponent::createLayer (Layer* prototype)
{
    auto layer = prototype->createInstance();
    layer->layerCallback = this;
    layer->layerManager = layerManager;
    layer->sourceImageChanged (workingImage.get());
    return layer;
}

void GenericAppComponent::fillAddLayerMenu (SxPopoverComboBox& menu)
{
    for (auto& effect : effects)
        for (auto* layer : effect.layers)
            menu.addItem (layer->getTypeName(), 14, Colour (250, 250, 250));
}

void GenericAppComponent::addLayerMenuItemChosen (int index)
{
    for (auto& effect : effects)
        for (auto* layer : effect.layers)
            if (index-- == 0)
                return layerController->addLayer (createLayer (layer));
}

void GenericAppComponent::setActiveTool (SxTool* tool)
{
    // Selecting a layer inside a tool's own press comes back here.
    if (tool == activeTool)
        return;

    waitForPreview(); // a tool that is switched off ends its gesture

    if (auto* old = std::exchange (activeTool, tool))
        old->setActive (false);

    // Switching the old one off may have brought another one up.
    if (activeTool != tool || documentView == nullptr)
        return;

    documentView->activeTool = tool;

    if (tool != nullptr)
    {
        tool->documentView = documentView;
        tool->setActive (true);
    }

    documentView->repaint();
}

void GenericAppComponent::showLayerControls (Layer* layer)
{
    if (mainTabController == nullptr)
        return;

    mainTabController->removeAllTabs();

    if (shownLayer != nullptr && shownLayer != layer && stackHolds (shownLayer))
        shownLayer->destroyEffectUI();

    shownLayer = layer;

    if (layer != nullptr)
    {
        layer->buildEffectUI();

        for (auto* page : layer->getTabComponents())
            mainTabController->addTab (page);

        mainTabController->buildTabRow();
        mainTabController->selectTab (layer->getTabIndex(), false);
        mainTabController->pageChosen = [layer] (int index) { layer->tabIndex = index; };
    }

    if (toolTabController != nullptr)
        toolTabController->rebuildToolTabs (true, true);

    if (layer != nullptr && presetManager != nullptr)
        presetManager->selectCategoryByName (layer->getTypeName());
}

bool GenericAppComponent::stackHolds (const Layer* wanted) const
{
    const std::function<bool (const Layer*)> holds = [&] (const Layer* layer)
    {
        return layer == wanted
               || std::any_of (layer->subLayers.begin(), layer->subLayers.end(),
                               [&] (Layer* sub) { return holds (sub); });
    };

    const auto& layers = layerManager->getLayers();
    return std::any_of (layers.begin(), layers.end(), holds);
}

/** Before layers or tools are deleted. The inspector first: emptying it rebuilds the strip, which activates a tool. */
void GenericAppComponent::clearCanvas()
{
    stopPreview();
    showLayerControls (nullptr);
    setActiveTool (nullptr);
    toolBeforePanning = nullptr;
}

void GenericAppComponent::refreshLayerPanel()
{
    if (layerController != nullptr)
        layerController->updateComponent();
}
