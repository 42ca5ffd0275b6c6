#pragma once

class Layer;
struct SxRect;

/** Told when the picture that a layer stack makes is out of date, or when another layer is selected. */
class LayerManagerCallback
{
public:
    virtual ~LayerManagerCallback() = default;

    /** area null: the whole picture. */
    virtual void layersChanged (Layer*, const SxRect* area) {}

    virtual void layerSelectionChanged (Layer*) {}

    /** Pixels of the rendered picture for one of the document's. */
    virtual float getRenderScale() { return 1.0f; }
};
