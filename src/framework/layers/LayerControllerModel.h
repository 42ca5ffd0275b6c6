#pragma once

#include "framework/core/toolkit.h"

class Layer;

/** Gives a layer panel its rows and carries out what the user does there, for an owner that keeps the layers itself. */
class LayerControllerModel
{
public:
    virtual ~LayerControllerModel() = default;

    /** Bottom first. */
    virtual std::vector<Layer*> getLayers() = 0;

    virtual void rowClicked (Layer*, bool toggle) = 0;
    virtual void selectLayer (Layer*) = 0;
    virtual void setLayerVisible (Layer*, bool visible) = 0;
    virtual void renameLayer (Layer*, const String& name) = 0;

    /** All rows in their new order, bottom first. */
    virtual void moveLayers (const std::vector<Layer*>& newOrder, Layer* moved) = 0;

    virtual void deleteSelected() = 0;
    virtual void duplicateSelected() = 0;

    /** None: the row has no operation button. */
    virtual StringArray getOperationNames (Layer*) = 0;

    virtual StringArray getItemOperationNames() = 0;
    virtual int getOperation (Layer*) = 0;
    virtual Image getOperationIcon (Layer*) = 0;
    virtual bool canChangeOperation (Layer*) = 0;
    virtual void setOperation (Layer*, int operation) = 0;
    virtual void setLayerOpacity (Layer*, float opacity) = 0;
    virtual bool isLayerEditable (Layer*) = 0;
    virtual int getExtraRowHeight (Layer*) = 0;
};
