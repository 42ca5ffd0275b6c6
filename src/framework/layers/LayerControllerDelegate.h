#pragma once

#include "framework/core/toolkit.h"

class Layer;
class SxPopoverComboBox;

/** What a layer panel asks of the component that shows it. */
class LayerControllerDelegate
{
public:
    virtual ~LayerControllerDelegate() = default;

    virtual Layer* addLayerRequested() = 0;

    /** A new layer of the prototype's kind, with its callback, stack and source image set. */
    virtual std::unique_ptr<Layer> createLayer (Layer* prototype) = 0;

    virtual void showLayerControls (Layer* layerOrNull) = 0;
    virtual void saveSelectedLayersAsPreset() {}

    virtual void fillAddLayerMenu (SxPopoverComboBox& menu) = 0;
    virtual void addLayerMenuItemChosen (int index) = 0;

    /** Further rows of the duplicate menu. */
    virtual StringArray getLayerActionNames() { return {}; }

    virtual bool isLayerActionEnabled (int index) { return false; }
    virtual void performLayerAction (int index) {}
};
