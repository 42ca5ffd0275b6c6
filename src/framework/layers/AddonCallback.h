#pragma once

#include "framework/layers/LayerSaveOptions.h"

#include "framework/core/toolkit.h"

class Layer;
class SxImageRgbaBytes;
class SxPropertySet;
struct LayerRenderParams;

/** An add-on of a layer: settings, tools and painting that several kinds of layer share. It registers itself with its
    layer, which owns it from then on. */
class AddonCallback
{
public:
    explicit AddonCallback (Layer*);
    virtual ~AddonCallback();

    virtual void updateEffectUI() {}

    /** True when the control belongs to the add-on. */
    virtual bool controlChanged (Component*) = 0;

    virtual void createTools (Layer*) {}
    virtual void attach (Layer*) = 0;
    virtual void loadFromPropertySet (SxPropertySet&, LayerSaveOptions) = 0;
    virtual void saveToPropertySet (SxPropertySet&, LayerSaveOptions) = 0;
    virtual void sourceImageChanged (SxImageRgbaBytes*, bool flag) = 0;
    virtual void destroyEffectUI() = 0;
    virtual void beginFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full) = 0;
    virtual void endFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full) = 0;
    virtual void render (LayerRenderParams&) {}

    bool attachedFlag = false;
    Layer* ownerLayer = nullptr;
};
