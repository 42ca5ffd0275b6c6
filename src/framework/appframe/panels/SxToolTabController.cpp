#include "framework/appframe/panels/SxToolTabController.h"

#include "framework/layers/Layer.h"
#include "framework/layers/LayerManager.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/pictures/SxImageComponent.h"

namespace
{
bool holds (const std::vector<SxTool*>& tools, const Component* tool)
{
    return std::find (tools.begin(), tools.end(), tool) != tools.end();
}

std::vector<SxTool*> frameTools()
{
    auto* host = AppHost::getInstance();
    return host != nullptr ? host->getFrameTools() : std::vector<SxTool*>();
}
}

SxToolTabController::SxToolTabController (LayerManager* manager)
    : layerManager (manager)
{
}

SxToolTabController::~SxToolTabController() { removeTools(); }

void SxToolTabController::removeTools()
{
    if (optionsArea != nullptr)
        optionsArea->removeAllChildren();

    removeAllChildren();
    optionsArea = nullptr;
    divider = nullptr;
}

void SxToolTabController::rebuildToolTabs (bool showLayerTools, bool showOptions)
{
    removeTools();

    const auto ownTools = frameTools();
    auto* layer = layerManager != nullptr && layerManager->getSelectedLayers().size() == 1
                      ? layerManager->getSelectedLayer()
                      : nullptr;
    const auto layerTools = layer != nullptr ? layer->tools : std::vector<SxTool*>();

    if (ownTools.empty() && layerTools.empty())
        return;

    if (! holds (ownTools, currentTool) && ! holds (layerTools, currentTool))
        currentTool = nullptr;

    if (layer != nullptr && layer->getActiveTool() != nullptr && (currentTool == nullptr || ! currentTool->isActive()))
        currentTool = layer->getActiveTool();

    auto* host = AppHost::getInstance();

    if (currentTool == nullptr && host != nullptr)
        currentTool = host->getDefaultTool();

    if (currentTool == nullptr && ! layerTools.empty())
        currentTool = layerTools.front();

    int x = 0;

    const auto addTool = [&] (SxTool* tool)
    {
        addAndMakeVisible (tool);
        tool->firstToolCallback = this;
        setRelativeBounds (*tool, String (x) + ", 3, left + 24, top + 24");
        x += 39;
    };

    for (auto* tool : ownTools)
        addTool (tool);

    if (showLayerTools)
        for (auto* tool : layerTools)
            addTool (tool);

    auto line = std::make_unique<SxImageComponent>();
    line->setImagePlacement (RectanglePlacement::stretchToFit);
    line->setImageFile ("icon_vert_divider");
    addAndMakeVisible (*line);
    setRelativeBounds (*line, String (x + 3) + ", 3, left + 2, top + 23");
    divider = std::move (line);

    optionsArea = std::make_unique<SxComponent> ("toolInsideUIComponent");
    addChildComponent (*optionsArea);
    setRelativeBounds (*optionsArea, String (x + 23) + ", 0, left + parent.width, top + 27");
    optionsArea->setVisible (showOptions);

    if (blockingComponent != nullptr)
        addAndMakeVisible (*blockingComponent);

    if (currentTool != nullptr)
    {
        if (host != nullptr && host->getLayerCallback() != nullptr)
            host->getLayerCallback()->setActiveTool (currentTool);

        showOptionsOf (currentTool);
    }
}

void SxToolTabController::showOptionsOf (SxTool* tool)
{
    if (optionsArea != nullptr && tool->toolUIComponent != nullptr)
        optionsArea->addAndMakeVisible (*tool->toolUIComponent);
}

void SxToolTabController::toolActivated (Component* component, bool on)
{
    if (optionsArea != nullptr)
        optionsArea->removeAllChildren();

    auto* tool = dynamic_cast<SxTool*> (component);

    if (! on || tool == nullptr)
        return;

    if (holds (frameTools(), tool))
        currentTool = tool;

    showOptionsOf (tool);
}

void SxToolTabController::enablementChanged()
{
    blockingComponent = nullptr;

    if (! isEnabled())
    {
        blockingComponent = std::make_unique<SxComponent> ("blockingComponent");
        addAndMakeVisible (*blockingComponent);
        setRelativeBounds (*blockingComponent, "0, 0, left + parent.width, top + parent.height");
    }
}
