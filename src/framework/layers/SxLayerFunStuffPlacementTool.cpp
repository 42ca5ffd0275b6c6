#include "framework/layers/SxLayerFunStuffPlacementTool.h"

#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/SubLayer.h"
#include "framework/layers/SxFunStuffPlacementToolCallback.h"
#include "framework/tools/PlacementHandles.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"

SxLayerFunStuffPlacementTool::SxLayerFunStuffPlacementTool (const String& name, const Image& normal, const Image& over,
                                                            const Image& down)
    : SxPlacementTool (name, normal, over, down)
{
    allowsMultipleSelection = true;
}

SxLayerFunStuffPlacementTool::~SxLayerFunStuffPlacementTool()
{
    if (layerController != nullptr)
        layerController->removeSelectionListener (this);
}

// Items and their layers

static std::vector<SxPlacement*> itemsOf (Layer& layer)
{
    auto* callback = dynamic_cast<SxFunStuffPlacementToolCallback*> (&layer);
    return callback != nullptr ? callback->getItems() : std::vector<SxPlacement*>();
}

static Layer* findHolder (Layer& layer, SxPlacement* item)
{
    const auto held = itemsOf (layer);

    if (std::find (held.begin(), held.end(), item) != held.end())
        return &layer;

    for (auto* subLayer : layer.subLayers)
        if (auto* holder = findHolder (*subLayer, item))
            return holder;

    return nullptr;
}

Layer* SxLayerFunStuffPlacementTool::layerOfItem (SxPlacement* item)
{
    if (layerManager != nullptr && item != nullptr)
        for (size_t i = 1; i < layerManager->getLayers().size(); ++i)
            if (auto* holder = findHolder (*layerManager->getLayers()[i], item))
                return holder;

    return nullptr;
}

SxFunStuffPlacementToolCallback* SxLayerFunStuffPlacementTool::itemCallback (SxPlacement* item)
{
    return dynamic_cast<SxFunStuffPlacementToolCallback*> (layerOfItem (item));
}

/** The parts of a group can be taken one by one, until the group itself is selected. */
static void collectTargets (Layer& layer, bool withSelected,
                            std::vector<SxLayerFunStuffPlacementTool::TargetLayer>& targets)
{
    if (! layer.isVisible() && ! (withSelected && layer.isSelected()))
        return;

    if (auto* callback = dynamic_cast<SxFunStuffPlacementToolCallback*> (&layer))
        targets.push_back ({ &layer, callback->getItems() });

    if (layer.allowsSubLayers() && ! layer.isSelected())
        for (auto* subLayer : layer.subLayers)
            collectTargets (*subLayer, withSelected, targets);
}

std::vector<SxLayerFunStuffPlacementTool::TargetLayer> SxLayerFunStuffPlacementTool::getTargetLayers()
{
    std::vector<TargetLayer> targets;
    const bool withSelected = takesHiddenSelection();

    if (layerManager != nullptr)
        for (size_t i = 1; i < layerManager->getLayers().size(); ++i)
            collectTargets (*layerManager->getLayers()[i], withSelected, targets);

    return targets;
}

std::vector<SxPlacement*> SxLayerFunStuffPlacementTool::allItems()
{
    std::vector<SxPlacement*> found;

    for (const auto& target : getTargetLayers())
        found.insert (found.end(), target.items.begin(), target.items.end());

    return found;
}

std::vector<SxPlacement*> SxLayerFunStuffPlacementTool::items() { return allItems(); }

bool SxLayerFunStuffPlacementTool::isItemSelected (SxPlacement* item)
{
    auto* layer = layerOfItem (item);
    return layer != nullptr && layer->isSelected();
}

std::vector<SxPlacement*> SxLayerFunStuffPlacementTool::getSelectedItems()
{
    std::vector<SxPlacement*> selected;

    for (auto* item : allItems())
        if (isItemSelected (item))
            selected.push_back (item);

    return selected;
}

void SxLayerFunStuffPlacementTool::selectItemLayer (SxPlacement* item, bool extend)
{
    if (layerController != nullptr)
        layerController->selectLayer (layerOfItem (item), extend);
}

void SxLayerFunStuffPlacementTool::applySelection (SxPlacement* item, bool extend) { selectItemLayer (item, extend); }

bool SxLayerFunStuffPlacementTool::isMovable (SxPlacement* item) { return ! PlacementHandles::isLocked (*item); }

// Changes

/** The layer reports the change to the stack itself, so there is nothing else to draw here. */
void SxLayerFunStuffPlacementTool::reportChange (SxPlacement* item, const SxPlacement& start, const SxRect& area,
                                                 bool final)
{
    SxRect changed = area;

    if (auto* callback = itemCallback (item))
        callback->itemTransformed (item, start, &changed, final);
}

void SxLayerFunStuffPlacementTool::gestureEnded (bool somethingMoved)
{
    auto* host = AppHost::getInstance();
    auto* callback = host != nullptr ? host->getLayerCallback() : nullptr;

    if (somethingMoved && callback != nullptr)
        callback->pushUndoState();
}

void SxLayerFunStuffPlacementTool::buttonClicked (Button* button)
{
    if (button->getName() != "resetToolButton")
    {
        SxPlacementTool::buttonClicked (button);
        return;
    }

    for (auto* item : getSelectedItems())
        if (auto* callback = itemCallback (item))
            callback->itemAction();

    repaintCanvas();
}

void SxLayerFunStuffPlacementTool::layerRowSelected (Layer*) { repaintCanvas(); }

void SxLayerFunStuffPlacementTool::canvasMouseMove (const MouseEvent& event)
{
    SxPlacementTool::canvasMouseMove (event);
    auto* item = documentView != nullptr ? findItemAt (pointerPosition) : nullptr;

    if (std::exchange (hoveredItem, item) != item)
        repaintCanvas();
}

void SxLayerFunStuffPlacementTool::paintItem (Graphics& g, SxPlacement& item, bool showHandles, bool lockedLook,
                                              float opacity)
{
    if (documentView == nullptr)
        return;

    const Colour colour =
        (lockedLook ? PlacementHandles::lockedColour : PlacementHandles::normalColour).withMultipliedAlpha (opacity);
    g.setColour (colour);
    PlacementHandles::drawOutline (g, *documentView, item);

    if (showHandles)
        PlacementHandles::drawCorners (g, *documentView, item, colour);
}
