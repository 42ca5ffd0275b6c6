#pragma once

#include "framework/core/toolkit.h"

class PresetManagerCallback;
class SxImageRgbaBytes;

/** The place of the preset bar at the bottom of the main window: a dock that takes part in the window's layout, and the
    folders in which presets lie. The bar's own content, its tabs and the presets' pictures, is not built yet; the empty
    operations are what the frame already asks of it. */
class PresetManager : public Component
{
public:
    PresetManager();
    ~PresetManager() override;

    /** Adds the dock to the bar's parent. From then on the bar follows the dock, and the owner lays out the dock. */
    void createDock();

    /** What the owner lays out: the dock, or the bar itself without one. */
    Component* getDockComponent();

    /** To build the bar, or to list the presets anew when it is built. */
    virtual void buildContent() {}

    virtual void rebuildCategoryTabs() {}
    virtual void selectAppTab (int index) {}
    virtual void selectCategory (int index) {}
    virtual void selectCategoryByName (const String& name) {}
    virtual File getPresetRootFolder() const;

    /** Where new presets are saved. */
    virtual File getCategoryFolder() const;

    virtual File getLayerPresetFolder() const;
    virtual void setRenderedPreview (const String& presetPath, SxImageRgbaBytes* picture) {}

    /** Goes through the callback, like a click on the preset. */
    virtual void applyPreset (const String& path);

    void setCategoryTitle (const String& name) {}
    void resetPresetList() {}
    std::vector<File> listAllPresetFiles() const;

    /** Gives the place above the bar back before the component comes up. */
    void collapseForComponent (Component*) {}

    void bringExpandTabToFront() {}
    void slideOpen();

    PresetManagerCallback* callback = nullptr; // set by the owner right after construction

private:
    struct Dock;
    Component::SafePointer<Component> dock;
};
