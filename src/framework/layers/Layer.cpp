#include "framework/layers/Layer.h"

#include "framework/core/Numbers.h"
#include "framework/core/SxPropertySet.h"
#include "framework/layers/AddonCallback.h"
#include "framework/layers/DeleteAll.h"
#include "framework/layers/LayerItem.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/LayerManagerCallback.h"
#include "framework/layers/LayerStorage.h"
#include "framework/layers/SubLayer.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/host/WaitForPreview.h"
#include "framework/widgets/tabs/SegmentController.h"
#include "framework/widgets/tabs/SxMainTabComponent.h"

Layer::Layer() = default;

Layer::~Layer()
{
    deleteAll (addons);
    deleteAll (subLayers);
    deleteAll (tools);
    deleteAll (tabComponents);
}

String Layer::getDisplayName() { return name.isEmpty() ? getTypeName() : name; }
std::unique_ptr<Layer> Layer::createInstance() { return std::make_unique<Layer>(); }
LayerItem* Layer::createLayerItem() { return new LayerItem (this); }

Layer& Layer::topLevelLayer() { return parentLayer != nullptr ? parentLayer->topLevelLayer() : *this; }

void Layer::setVisible (bool shouldBeVisible)
{
    if (visible == shouldBeVisible)
        return;

    waitForPreview();
    visible = shouldBeVisible;
    setNeedsRender (true);

    if (layerManager != nullptr)
        if (const int index = layerManager->indexOf (&topLevelLayer()); index >= 0)
            layerManager->markStaleFrom (index);
}

// Sub-layers

void Layer::appendSubLayer (std::unique_ptr<SubLayer> layer)
{
    if (layer == nullptr)
        return;

    waitForPreview();
    layer->parentLayer = this;
    layer->layerManager = layerManager;
    layer->layerCallback = layerCallback;
    subLayers.push_back (layer.release());
}

void Layer::clearSubLayers()
{
    waitForPreview();

    for (auto* layer : subLayers)
        layer->destroyEffectUI();

    deleteAll (subLayers);
}

void Layer::transformSubLayers (const SxPlacement& newPlacement, const SxPlacement& oldPlacement)
{
    waitForPreview();

    for (auto* layer : subLayers)
        layer->placementChanged (newPlacement, oldPlacement);
}

// Tools and add-ons

void Layer::addTool (SxTool* tool, bool makeActive)
{
    if (tool == nullptr)
        return;

    tools.push_back (tool);

    if (makeActive)
        activeTool = tools.front();
}

void Layer::removeTool (SxTool* tool)
{
    const auto removed = std::remove (tools.begin(), tools.end(), tool);

    if (removed == tools.end())
        return;

    tools.erase (removed, tools.end());
    activeTool = tools.empty() ? nullptr : tools.front();
}

void Layer::addAddon (AddonCallback* addon)
{
    waitForPreview();

    if (addon != nullptr)
        addons.push_back (addon);
}

void Layer::removeAddon (AddonCallback* addon)
{
    waitForPreview();

    if (const auto entry = std::find (addons.begin(), addons.end(), addon); entry != addons.end())
        addons.erase (entry);
}

void Layer::attachAddons()
{
    for (auto* addon : addons)
        addon->attach (this);
}

// Settings

void Layer::buildEffectUI()
{
    if (! tabComponents.empty())
        destroyEffectUI();

    auto page = std::make_unique<SxMainTabComponent> (false, true);
    page->setName ("0");
    tabComponents.push_back (page.release());
    attachAddons();
}

void Layer::destroyEffectUI()
{
    for (auto* layer : subLayers)
        layer->destroyEffectUI();

    for (auto* addon : addons)
        addon->destroyEffectUI();

    const bool toolIsInUse = std::any_of (tools.begin(), tools.end(), [] (SxTool* tool) { return tool->isActive(); });

    if (toolIsInUse && layerCallback != nullptr)
        layerCallback->setActiveTool (nullptr);

    activeTool = nullptr;
    deleteAll (tools);
    deleteAll (tabComponents);
}

void Layer::updateEffectUI()
{
    for (auto* page : tabComponents)
        page->updateComponent();

    for (auto* addon : addons)
        addon->updateEffectUI();
}

void Layer::controlChanged (Component* control)
{
    waitForPreview();

    for (auto* addon : addons)
        addon->controlChanged (control);

    setNeedsRender (true);
    settingsChanged();
}

void Layer::buttonClicked (Button* button) { controlChanged (button); }
void Layer::sliderValueChanged (Slider* slider) { controlChanged (slider); }
void Layer::segmentSelected (int, SegmentController* row) { controlChanged (row); }
void Layer::imageListItemSelected (Component* list, int) { controlChanged (list); }

void Layer::pushUndoState()
{
    if (layerCallback != nullptr)
        layerCallback->pushUndoState();
}

// Rendering

void Layer::setNeedsRender (bool shouldRender)
{
    waitForPreview();
    renderPending = shouldRender;

    if (shouldRender && parentLayer != nullptr)
        parentLayer->setNeedsRender (true);
}

static bool hasSizeOf (const SxRef<SxImageRgbaBytes>& image, const SxImageRgbaBytes* other)
{
    return image != nullptr && other != nullptr && image->width == other->width && image->height == other->height;
}

void Layer::render (LayerRenderParams& request)
{
    if (request.input == nullptr)
        return;

    for (auto* addon : addons)
        addon->render (request);

    if (! hasSizeOf (workingImage, request.input))
        workingImage = makeRef<SxImageRgbaBytes> (request.input->width, request.input->height);

    lastRequest = request;
}

SxImageRgbaBytes* Layer::getRenderedImage (LayerRenderParams& request)
{
    if (needsRender() || ! hasSizeOf (workingImage, request.input))
    {
        render (request);
        setNeedsRender (false);
    }

    return workingImage.get();
}

void Layer::settingsChanged (const SxRect* area)
{
    if (parentLayer != nullptr)
    {
        parentLayer->settingsChanged (area);
        return;
    }

    setNeedsRender (true);

    if (layerManager != nullptr && layerManager->callback != nullptr && layerManager->indexOf (this) >= 0)
        layerManager->callback->layersChanged (this, area);
}

void Layer::sourceImageChanged (SxImageRgbaBytes* image, bool flag)
{
    setNeedsRender (true);

    for (auto* layer : subLayers)
        layer->sourceImageChanged (image, flag);

    for (auto* addon : addons)
        addon->sourceImageChanged (image, flag);
}

void Layer::beginFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full)
{
    for (auto* addon : addons)
        addon->beginFullResolution (preview, full);
}

void Layer::endFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full)
{
    for (auto* addon : addons)
        addon->endFullResolution (preview, full);
}

// Persistence

void Layer::saveToPropertySet (SxPropertySet& set, LayerSaveOptions options)
{
    for (auto* addon : addons)
        addon->saveToPropertySet (set, options);

    set.setStringValue ("layerName", name);
    set.setBoolValue ("layerNamedByUser", namedByUser);
    set.setBoolValue ("subLayersShown", subLayersShown);
    set.setFloatValue ("layerOpacity", opacity);
    set.setBoolValue ("visible", visible);
    set.setIntValue ("compositeMode", compositeMode);
}

void Layer::loadFromPropertySet (SxPropertySet& set, LayerSaveOptions options)
{
    waitForPreview();

    for (auto* addon : addons)
        addon->loadFromPropertySet (set, options);

    name = set.getValue ("layerName", name);
    namedByUser = set.getBoolValue ("layerNamedByUser", false);
    subLayersShown = set.getBoolValue ("subLayersShown", false);
    opacity = jlimit (0.0f, 1.0f, (float) finiteOr (set.getDoubleValue ("layerOpacity", 1.0), 1.0));
    visible = set.getBoolValue ("visible", true);
    compositeMode = jlimit (0, 11, set.getIntValue ("compositeMode", 0));
    setNeedsRender (true);
}

void Layer::copySettingsFrom (Layer& other)
{
    LayerSaveOptions options;
    options.copyOfLayer = true;
    waitForPreview();
    loadLayer (*this, saveLayer (other, options), options);
}
