#pragma once

#include "dormant/extras/tools/SxBrushToolCallback.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/layers/AddonCallback.h"

class SxSlider;

/** Gives a layer a brush and an eraser for one mask of the picture's size, through which the layer mixes two pictures.
    The mask is not saved, and starts anew with every source picture. */
class BrushAddon : public SxBrushToolCallback, public AddonCallback
{
public:
    /** With a fill other than 0 a new mask is 255 everywhere. */
    BrushAddon (Layer*, int initialFill);

    /** Null before the first source picture. */
    SxImageAlphaByte* getPaintMask() override { return paintMask.get(); }

    /** '[' and ']' change the size; true when they did. */
    bool keyPressed (int keyCode);

    /** Within the request's area the target becomes its input, with the overlay on it where the mask is set. Nothing
        without an overlay. */
    void applyMask (const LayerRenderParams&, SxImageRgbaBytes& target, const SxImageRgbaBytes* overlay) const;

    bool controlChanged (Component*) override;
    void attach (Layer*) override;
    void loadFromPropertySet (SxPropertySet&, LayerSaveOptions) override {}
    void saveToPropertySet (SxPropertySet&, LayerSaveOptions) override {}
    void sourceImageChanged (SxImageRgbaBytes*, bool) override;
    void destroyEffectUI() override;
    void beginFullResolution (SxImageRgbaBytes*, SxImageRgbaBytes*) override {}
    void endFullResolution (SxImageRgbaBytes*, SxImageRgbaBytes*) override {}

    /** One for all of these add-ons. */
    static float sharedBrushSize;

    int initialFill;

    /** The layer owns them; both are there, or neither. */
    SxBrushTool *brushOnTool = nullptr, *brushOffTool = nullptr;

private:
    void applyBrushSize();

    SxSlider *sizeSlider1 = nullptr, *sizeSlider2 = nullptr; // in the tools' options
    SxRef<SxImageAlphaByte> paintMask;
};
