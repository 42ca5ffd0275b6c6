#pragma once

#include "framework/core/SxRect.h"
#include "framework/core/toolkit.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/layers/LayerSaveOptions.h"

#include <limits>
#include <mutex>

class Layer;
class LayerCallback;
class LayerManagerCallback;
class StaticImageLayer;
class SxPropertySet;

/** The document's layers in drawing order. Index 0 is the base picture, the effect layers lie above it. The layers
   carry the selection. Flattening makes one picture of them and draws only what has changed since the last time. */
class LayerManager
{
public:
    LayerManager() = default;
    ~LayerManager();

    const std::vector<Layer*>& getLayers() const { return layers; }

    /** -1 when absent. */
    int indexOf (const Layer*) const;

    StaticImageLayer* getBaseImageLayer() const;
    Layer* getFirstEffectLayer() const;

    /** The first selected layer above the base, else the first selected sub-layer, else null. */
    Layer* getSelectedLayer() const;

    /** The selected layers above the base, without sub-layers. */
    std::vector<Layer*> getSelectedLayers() const;

    /** The selected sub-layers of all layers above the base, at any depth. */
    std::vector<Layer*> getSelectedSubLayers() const;

    /** Null with deselectOthers clears the selection. */
    void selectLayer (Layer*, bool deselectOthers);

    /** -1 means on top. */
    void insertLayer (std::unique_ptr<Layer>, int index);

    /** Null when absent. Its settings pages stay with the layer. */
    std::unique_ptr<Layer> takeLayer (Layer*);

    /** Deletes the layer with its settings pages. An edit that still waits is recorded before, while it is in place. */
    void removeLayer (Layer*);

    /** Both at least 1; to is the layer's index afterwards. */
    void moveLayer (int from, int to);

    /** Deletes every layer, the base included. */
    void clearLayers();

    /** The picture that the stack makes, with at least that area up to date; null means all. A preview stays
        the same object while its size stays; with fullResolution each call makes a new one. Null without a base
       picture. May run on one worker thread. */
    SxRef<SxImageRgbaBytes> flatten (const SxRect* area = nullptr);

    /** The next flatten draws the whole picture, and every layer from that index up. */
    void markStaleFrom (int index);

    void beginFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full);
    void endFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full);

    /** All layers above the base with their sub-layers. */
    void saveToPropertySet (SxPropertySet&, LayerSaveOptions) const;

    /** Replaces the layers above the base, or with append lays the loaded ones on top of them. False when an entry had
       to be left out. Tells no callback. */
    bool loadFromPropertySet (const SxPropertySet&, LayerCallback*, LayerSaveOptions, bool append);

    LayerManagerCallback* callback = nullptr;
    bool fullResolution = false;

private:
    /** What the stack knows of a layer since the last flatten, beside the layer's own mark. */
    struct Drawn
    {
        const Layer* layer;
        bool visible;
        int compositeMode;
        float opacity;

        bool operator== (const Drawn&) const;
    };

    void deleteLayersAbove (int index);
    void markChangesSinceLastFlatten();
    bool isUpToDate (const SxImageRgbaBytes& base) const;
    bool needsWholePicture (const SxImageRgbaBytes& base) const;
    SxRef<SxImageRgbaBytes> composite (SxImageRgbaBytes& base, const SxRect& area, bool full);
    SxRef<SxImageRgbaBytes> lastResult();
    void resolutionChanged();

    std::vector<Layer*> layers;
    std::mutex flattening;

    // Everything from that index up has to be drawn anew, and the whole picture with it.
    static constexpr int nothingStale = std::numeric_limits<int>::max();
    int staleFrom = 0;
    std::vector<Drawn> drawn;
    const SxImageRgbaBytes* drawnBase = nullptr;

    std::mutex resultLock;
    SxRef<SxImageRgbaBytes> result;

    /** The result of another size, which the document view may still show until the next flatten. */
    SxRef<SxImageRgbaBytes> formerResult;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (LayerManager)
};
