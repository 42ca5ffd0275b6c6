#pragma once

#include "framework/layers/LayerSelectionListener.h"
#include "framework/tools/SxPlacementTool.h"

class Layer;
class LayerController;
class LayerManager;
class SxFunStuffPlacementToolCallback;

/** Moves, scales and turns the placed items of the document's layers. Selecting an item selects its layer. */
class SxLayerFunStuffPlacementTool : public SxPlacementTool, public LayerSelectionListener
{
public:
    SxLayerFunStuffPlacementTool (const String& name, const Image& normal, const Image& over, const Image& down);
    ~SxLayerFunStuffPlacementTool() override;

    /** The layer or sub-layer that holds the item, or null. */
    virtual Layer* layerOfItem (SxPlacement*);

    virtual SxFunStuffPlacementToolCallback* itemCallback (SxPlacement*);

    struct TargetLayer
    {
        Layer* layer;
        std::vector<SxPlacement*> items;
    };

    /** The layers that the tool acts on, lowest first: the visible ones above the base. */
    std::vector<TargetLayer> getTargetLayers();

    /** The items of those layers, bottom first. */
    virtual std::vector<SxPlacement*> allItems();

    /** The items whose layer is selected. */
    std::vector<SxPlacement*> getSelectedItems() override;

    bool isItemSelected (SxPlacement*);

    /** Null clears the selection. */
    void selectItemLayer (SxPlacement*, bool extend);

    /** The item's frame with its corner discs, in view pixels. */
    void paintItem (Graphics&, SxPlacement&, bool showHandles, bool lockedLook, float opacity);

    void buttonClicked (Button*) override;
    void layerRowSelected (Layer*) override;
    void canvasMouseMove (const MouseEvent&) override;

    LayerController* layerController = nullptr;
    LayerManager* layerManager = nullptr;
    SxPlacement* hoveredItem = nullptr;

protected:
    /** Whether a selected layer counts even when it is hidden. */
    virtual bool takesHiddenSelection() const { return false; }

    std::vector<SxPlacement*> items() override;
    bool stillExists (SxPlacement* item) override { return layerOfItem (item) != nullptr; }
    bool isMovable (SxPlacement*) override;
    void applySelection (SxPlacement*, bool extend) override;
    void reportChange (SxPlacement*, const SxPlacement& start, const SxRect& area, bool final) override;
    void gestureEnded (bool somethingMoved) override;
};
