#pragma once

#include "framework/core/toolkit.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/layers/LayerRenderParams.h"
#include "framework/layers/LayerSaveOptions.h"
#include "framework/widgets/base/SxControlChangedCallback.h"
#include "framework/widgets/host/GenericImageListCallback.h"
#include "framework/widgets/tabs/SegmentControllerCallback.h"

class AddonCallback;
class LayerCallback;
class LayerItem;
class LayerManager;
class SubLayer;
class SxMainTabComponent;
class SxPlacement;
class SxPropertySet;
class SxTool;

/** One layer of the document: its name and flags, the sub-layers, canvas tools, add-ons and settings pages that it
    owns, and its last rendering. Layers are made on any thread; everything else belongs to the message thread, except
    what LayerManager::flatten calls. LayerManager::removeLayer takes one out of the document. */
class Layer : public GenericImageListCallback,
              public SegmentControllerCallback,
              public Button::Listener,
              public SxControlChangedCallback,
              public Slider::Listener,
              public MultiTimer
{
public:
    Layer();
    ~Layer() override;

    virtual String getTypeName() { return "Layer"; }
    virtual String getDefaultName() { return getTypeName(); }

    /** The name, or the type name when it is empty. */
    virtual String getDisplayName();

    /** A new layer of the same class. */
    virtual std::unique_ptr<Layer> createInstance();

    /** A new row for the layer panel. */
    virtual LayerItem* createLayerItem();

    virtual bool isSelected() { return selected; }
    virtual void setSelected (bool shouldBeSelected) { selected = shouldBeSelected; }
    virtual bool isVisible() { return visible; }

    /** Marks what has to be drawn again and reports nothing: that is the caller's part. */
    virtual void setVisible (bool shouldBeVisible);

    virtual bool isBackgroundLayer() { return false; }
    virtual bool hidesVisibilityCheckbox() { return false; }
    virtual bool allowsSubLayers() { return true; }

    void appendSubLayer (std::unique_ptr<SubLayer>);
    void clearSubLayers();

    /** Tells the sub-layers that the place they lie on has moved. */
    void transformSubLayers (const SxPlacement& newPlacement, const SxPlacement& oldPlacement);

    /** Takes ownership. With makeActive the first tool of the list becomes the current one. */
    void addTool (SxTool*, bool makeActive);

    /** Gives the tool back without deleting it. */
    void removeTool (SxTool*);

    SxTool* getActiveTool() const { return activeTool; }
    void setActiveTool (SxTool* tool) { activeTool = tool; }
    bool hasTools() const { return ! tools.empty(); }

    void addAddon (AddonCallback*);
    void removeAddon (AddonCallback*);
    void attachAddons();

    /** Makes the settings pages. The base makes one empty page with the add-ons attached, which an override fills. */
    virtual void buildEffectUI();

    /** Deletes the settings pages and the tools. */
    virtual void destroyEffectUI();

    virtual void updateEffectUI();

    std::vector<SxMainTabComponent*> getTabComponents() { return tabComponents; }
    int getTabIndex() const { return tabIndex < 0 ? 0 : tabIndex; }

    /** A control of a settings page was changed. The base tells the add-ons and reports a change of the whole layer. */
    void controlChanged (Component*) override;

    virtual void randomize() {}
    void pushUndoState();

    virtual bool needsRender() { return renderPending; }

    /** true also marks every layer that this one lies in. */
    virtual void setNeedsRender (bool);

    /** Draws the layer into workingImage. The base runs the add-ons and sees to a working image of the input's size;
        an override calls it first and then paints. */
    virtual void render (LayerRenderParams&);

    /** Paints over the picture in the document view while this is the only selected layer. */
    virtual void paintOnCanvas (Graphics&, Component& view, juce::Rectangle<int> picture,
                                juce::Rectangle<int> viewBounds)
    {
    }

    /** The stack below with the layer on top, drawn anew only when something has changed. */
    virtual SxImageRgbaBytes* getRenderedImage (LayerRenderParams&);

    void releaseWorkingImage() { workingImage = nullptr; }

    /** Marks the layer and has the picture rendered; null means all of it. */
    void settingsChanged (const SxRect* area = nullptr);

    virtual void sourceImageChanged (SxImageRgbaBytes*, bool flag = false);
    virtual void beginFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full);
    virtual void endFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full);

    virtual void saveToPropertySet (SxPropertySet&, LayerSaveOptions);
    virtual void loadFromPropertySet (SxPropertySet&, LayerSaveOptions);

    /** Takes over the other layer's settings and copies of its sub-layers. */
    void copySettingsFrom (Layer& other);

    void randomizeVariant() { randomize(); }
    virtual bool answersNamedQuery (const String&) { return false; }
    int passThroughValue (int value) const { return value; }
    virtual bool isOptionFlagA() { return false; }
    virtual bool isOptionFlagB() { return false; }
    virtual int computeCachedValue() { return 0; }
    int getCachedValue() { return cachedValue == -1 ? cachedValue = computeCachedValue() : cachedValue; }
    const LayerRenderParams& getRenderParams() const { return lastRequest; }
    SxImageRgbaBytes* getSourceImage (const LayerRenderParams& request) const { return request.input; }

    void buttonClicked (Button*) override;
    void sliderValueChanged (Slider*) override;
    void sliderDragStarted (Slider*) override {}
    void sliderDragEnded (Slider*) override {}
    void segmentSelected (int index, SegmentController*) override;
    void imageListItemSelected (Component* list, int index) override;
    void timerCallback (int) override {}

    String name;
    bool namedByUser = false;
    bool visible = true;
    bool selected = false;
    float opacity = 1.0f;
    bool hasOpacitySlider = false;

    /** Numbers of BlendModes.h. */
    int compositeMode = 0;

    /** The panel shows the rows of the sub-layers. */
    bool subLayersShown = false;

    /** May be set before the layer is in the stack. */
    LayerManager* layerManager = nullptr;

    LayerCallback* layerCallback = nullptr;
    Layer* parentLayer = nullptr;

    // Owned, in drawing or adding order.
    std::vector<SubLayer*> subLayers;
    std::vector<SxTool*> tools;
    std::vector<AddonCallback*> addons;
    std::vector<SxMainTabComponent*> tabComponents;

    SxTool* activeTool = nullptr;

    /** The page last chosen, -1 for none. */
    int tabIndex = -1;

    /** The last rendering, at the size of the document's picture. */
    SxRef<SxImageRgbaBytes> workingImage;

    bool renderPending = true;

private:
    Layer& topLevelLayer();

    LayerRenderParams lastRequest;
    int cachedValue = -1;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (Layer)
};
