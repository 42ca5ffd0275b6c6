#pragma once

#include "framework/core/toolkit.h"

/** What the preset bar asks of the main component. A category is one of the frame's effect entries. */
class PresetManagerCallback
{
public:
    virtual ~PresetManagerCallback() = default;

    /** True while a render runs or waits; presets are not applied then. */
    virtual bool isBusy() { return false; }

    virtual void applyPreset (const String& path) {}
    virtual void presetListChanged() {}
    virtual void randomizeEffect() {}

    /** Puts the layer at that index of the current category into the document. */
    virtual void selectCategory (int layerIndex) {}

    virtual std::vector<Image> getCategoryImages() { return {}; }
    virtual StringArray getCategoryNames() { return {}; }
    virtual void setSelectedCategoryIndex (int index, int layerIndex, bool recordUndo) {}
    virtual void setSelectedCategoryByName (const String& name, int layerIndex, bool recordUndo) {}
    virtual void previewsInvalidated() {}
};
