#include "framework/layers/LayerManager.h"

#include "framework/core/SxPropertySet.h"
#include "framework/image/Compositing.h"
#include "framework/image/BlendModes.h"
#include "framework/layers/LayerManagerCallback.h"
#include "framework/layers/LayerStorage.h"
#include "framework/layers/StaticImageLayer.h"
#include "framework/layers/SubLayer.h"

template <class LayerPointers, class Action>
static void forEachLayer (const LayerPointers& layers, const Action& action)
{
    for (auto* layer : layers)
    {
        action (*layer);
        forEachLayer (layer->subLayers, action);
    }
}

LayerManager::~LayerManager() { clearLayers(); }

int LayerManager::indexOf (const Layer* layer) const
{
    const auto entry = std::find (layers.begin(), layers.end(), layer);
    return entry == layers.end() ? -1 : (int) (entry - layers.begin());
}

StaticImageLayer* LayerManager::getBaseImageLayer() const
{
    return layers.empty() ? nullptr : dynamic_cast<StaticImageLayer*> (layers.front());
}

Layer* LayerManager::getFirstEffectLayer() const { return layers.size() > 1 ? layers[1] : nullptr; }

// Selection

Layer* LayerManager::getSelectedLayer() const
{
    auto selected = getSelectedLayers();

    if (selected.empty())
        selected = getSelectedSubLayers();

    return selected.empty() ? nullptr : selected.front();
}

std::vector<Layer*> LayerManager::getSelectedLayers() const
{
    std::vector<Layer*> selected;

    for (size_t i = 1; i < layers.size(); ++i)
        if (layers[i]->isSelected())
            selected.push_back (layers[i]);

    return selected;
}

std::vector<Layer*> LayerManager::getSelectedSubLayers() const
{
    std::vector<Layer*> selected;

    for (size_t i = 1; i < layers.size(); ++i)
        forEachLayer (layers[i]->subLayers,
                      [&] (Layer& layer)
                      {
                          if (layer.isSelected())
                              selected.push_back (&layer);
                      });

    return selected;
}

template <class LayerPointers>
static bool deselectAllBut (const Layer* kept, const LayerPointers& layers)
{
    bool changed = false;

    for (auto* layer : layers)
    {
        if (layer != kept && layer->isSelected())
        {
            layer->setSelected (false);
            changed = true;
        }

        changed = deselectAllBut (kept, layer->subLayers) || changed;
    }

    return changed;
}

void LayerManager::selectLayer (Layer* layer, bool deselectOthers)
{
    bool changed = deselectOthers && deselectAllBut (layer, layers);

    if (layer != nullptr && ! layer->isSelected())
    {
        layer->setSelected (true);
        changed = true;
    }

    if (changed && callback != nullptr)
        callback->layerSelectionChanged (layer);
}

// Order

// The list changes only between two flattenings: a worker may be drawing a preview from it.
void LayerManager::insertLayer (std::unique_ptr<Layer> layer, int index)
{
    if (layer == nullptr)
        return;

    const std::lock_guard lock (flattening);
    const int size = (int) layers.size();
    const int place = index < 0 ? size : jmin (index, size);
    forEachLayer (std::vector<Layer*> { layer.get() }, [this] (Layer& inserted) { inserted.layerManager = this; });
    layers.insert (layers.begin() + place, layer.release());
    markStaleFrom (place);
}

std::unique_ptr<Layer> LayerManager::takeLayer (Layer* layer)
{
    const int index = indexOf (layer);

    if (index < 0)
        return nullptr;

    const std::lock_guard lock (flattening);
    layers.erase (layers.begin() + index);
    markStaleFrom (index);
    return std::unique_ptr<Layer> (layer);
}

void LayerManager::removeLayer (Layer* layer)
{
    if (indexOf (layer) < 0)
        return;

    layer->destroyEffectUI();
    takeLayer (layer);
}

void LayerManager::moveLayer (int from, int to)
{
    const int last = (int) layers.size() - 1;

    if (from < 1 || to < 1 || from > last || to > last || from == to)
        return;

    const std::lock_guard lock (flattening);
    Layer* const layer = layers[(size_t) from];
    layers.erase (layers.begin() + from);
    layers.insert (layers.begin() + to, layer);
    markStaleFrom (jmin (from, to));
}

void LayerManager::deleteLayersAbove (int index)
{
    // While the stack is complete: an edit that still waits may record an undo state now.
    for (int i = index + 1; i < (int) layers.size(); ++i)
        layers[(size_t) i]->destroyEffectUI();

    while ((int) layers.size() > index + 1)
        takeLayer (layers.back());
}

void LayerManager::clearLayers() { deleteLayersAbove (-1); }

// Making the picture

bool LayerManager::Drawn::operator== (const Drawn& other) const
{
    return layer == other.layer && visible == other.visible && compositeMode == other.compositeMode
           && opacity == other.opacity;
}

void LayerManager::markStaleFrom (int index) { staleFrom = jmin (staleFrom, jmax (0, index)); }

/** Finds what was changed in the layers themselves, without a word to the stack. */
void LayerManager::markChangesSinceLastFlatten()
{
    std::vector<Drawn> present;

    for (auto* layer : layers)
        present.push_back ({ layer, layer->isVisible(), layer->compositeMode, layer->opacity });

    const auto change = std::mismatch (drawn.begin(), drawn.end(), present.begin(), present.end());

    if (change.first != drawn.end() || change.second != present.end())
        markStaleFrom ((int) (change.second - present.begin()));

    drawn = std::move (present);
}

static bool hasImageLike (const Layer& layer, const SxImageRgbaBytes& base)
{
    return layer.workingImage != nullptr && layer.workingImage->width == base.width
           && layer.workingImage->height == base.height;
}

static bool isLaidOverPlainly (const Layer& layer) { return layer.compositeMode == 0 && layer.opacity >= 1.0f; }

bool LayerManager::isUpToDate (const SxImageRgbaBytes& base) const
{
    return result != nullptr && staleFrom == nothingStale
           && std::none_of (layers.begin() + 1, layers.end(),
                            [&] (Layer* layer)
                            { return layer->needsRender() || (layer->isVisible() && ! hasImageLike (*layer, base)); });
}

bool LayerManager::needsWholePicture (const SxImageRgbaBytes& base) const
{
    return staleFrom != nothingStale || result == nullptr
           || std::any_of (layers.begin() + 1, layers.end(),
                           [&] (Layer* layer) {
                               return layer->isVisible()
                                      && ! (hasImageLike (*layer, base) && isLaidOverPlainly (*layer));
                           });
}

static void layOver (SxRef<SxImageRgbaBytes>& stack, const SxRef<SxImageRgbaBytes>& picture, const Layer& layer)
{
    auto mixed = SxImageRgbaBytes::createCopy (stack.get());
    const auto mode = (CompositeMode) layer.compositeMode;

    if (mode == CompositeMode::normal)
    {
        compositeOverWithOpacity (*mixed, *picture, layer.opacity);
    }
    else if (layer.opacity < 1.0f)
    {
        const auto faded = SxImageRgbaBytes::createCopy (picture.get());
        faded->fadeAlpha (1.0f - layer.opacity);
        blendWithMode (mode, *mixed, *faded);
    }
    else
    {
        blendWithMode (mode, *mixed, *picture);
    }

    stack = mixed;
}

/** Every layer's own picture holds the stack below it already, so a plain one takes the place of what lies below. */
SxRef<SxImageRgbaBytes> LayerManager::composite (SxImageRgbaBytes& base, const SxRect& area, bool full)
{
    auto stack = SxRef<SxImageRgbaBytes>::share (&base);
    const float renderScale = callback != nullptr ? callback->getRenderScale() : 1.0f;
    Layer* below = nullptr;
    bool changedBelow = false;

    for (int i = 1; i < (int) layers.size(); ++i)
    {
        Layer& layer = *layers[(size_t) i];
        changedBelow = changedBelow || i >= staleFrom || layer.needsRender();

        if (! layer.isVisible())
        {
            layer.setNeedsRender (false);
            continue;
        }

        if (changedBelow)
            layer.setNeedsRender (true);

        LayerRenderParams request;
        request.input = stack.get();
        request.area = area;
        request.fullResolution = full;
        request.renderScale = renderScale;

        const auto picture = SxRef<SxImageRgbaBytes>::share (layer.getRenderedImage (request));

        // At full resolution the pictures of all layers together would not fit into memory.
        if (full && below != nullptr)
            below->releaseWorkingImage();

        below = &layer;

        if (picture == nullptr)
            continue;

        if (isLaidOverPlainly (layer))
            stack = picture;
        else
            layOver (stack, picture, layer);
    }

    if (full && below != nullptr)
        below->releaseWorkingImage();

    return stack;
}

SxRef<SxImageRgbaBytes> LayerManager::lastResult()
{
    const std::lock_guard<std::mutex> lock (resultLock);
    return result;
}

SxRef<SxImageRgbaBytes> LayerManager::flatten (const SxRect* area)
{
    const bool full = fullResolution;
    std::unique_lock<std::mutex> lock (flattening, std::defer_lock);

    if (full)
        lock.lock();
    else if (! lock.try_lock())
        return lastResult(); // a worker draws at full resolution; the next preview is a whole one

    if (layers.empty())
        return {};

    const bool baseChanged = layers.front()->needsRender();
    LayerRenderParams baseRequest;
    baseRequest.fullResolution = full;
    baseRequest.area = area != nullptr ? *area : SxRect();
    SxImageRgbaBytes* const base = layers.front()->getRenderedImage (baseRequest);

    if (base == nullptr)
        return {};

    const SxRect whole (0, 0, (float) base->width - 1, (float) base->height - 1);

    if (full)
    {
        markStaleFrom (0);
        const auto picture = composite (*base, whole, true);
        return picture.get() == base ? SxImageRgbaBytes::createCopy (base) : picture;
    }

    formerResult = nullptr;
    const bool sameSize = result != nullptr && result->width == base->width && result->height == base->height;

    if (baseChanged || base != drawnBase || ! sameSize)
        markStaleFrom (0);

    drawnBase = base;
    markChangesSinceLastFlatten();

    if (isUpToDate (*base))
        return result;

    SxRect region = whole;

    if (area != nullptr && ! area->isUnset() && ! needsWholePicture (*base))
    {
        region = { std::floor (area->left), std::floor (area->top), std::ceil (area->right), std::ceil (area->bottom) };
        region.clipTo (whole);
    }

    const auto picture = composite (*base, region, false);

    if (! sameSize)
    {
        const std::lock_guard<std::mutex> resultGuard (resultLock);
        formerResult = std::exchange (result, makeRef<SxImageRgbaBytes> (base->width, base->height));
    }

    result->copyRegionFrom (*picture, region, { region.left, region.top });
    staleFrom = nothingStale;
    return result;
}

// Full resolution

void LayerManager::resolutionChanged()
{
    forEachLayer (layers, [] (Layer& layer) { layer.releaseWorkingImage(); });
    markStaleFrom (0);
}

void LayerManager::beginFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full)
{
    forEachLayer (layers, [&] (Layer& layer) { layer.beginFullResolution (preview, full); });
    resolutionChanged();
}

void LayerManager::endFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full)
{
    forEachLayer (layers, [&] (Layer& layer) { layer.endFullResolution (preview, full); });
    resolutionChanged();
}

// Persistence

void LayerManager::saveToPropertySet (SxPropertySet& set, LayerSaveOptions options) const
{
    saveLayers (layers.empty() ? layers : std::vector<Layer*> (layers.begin() + 1, layers.end()), set, options);
}

bool LayerManager::loadFromPropertySet (const SxPropertySet& set, LayerCallback* layerCallback,
                                        LayerSaveOptions options, bool append)
{
    if (! append)
        deleteLayersAbove (0);

    const auto prepare = [&] (Layer& layer)
    {
        layer.layerCallback = layerCallback;
        layer.layerManager = this;
    };

    return loadLayers (set, options, prepare,
                       [&] (std::unique_ptr<Layer> layer) { insertLayer (std::move (layer), -1); });
}
