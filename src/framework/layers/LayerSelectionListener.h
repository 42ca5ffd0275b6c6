#pragma once

class Layer;

/** Told when other rows of a layer panel are selected. */
class LayerSelectionListener
{
public:
    virtual ~LayerSelectionListener() = default;

    /** The first selected layer, or null. */
    virtual void layerRowSelected (Layer* selected) {}
};
