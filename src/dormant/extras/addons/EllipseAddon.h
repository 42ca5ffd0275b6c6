#pragma once

#include "dormant/extras/tools/SxEllipseTool.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/layers/AddonCallback.h"

/** Gives a layer a few ellipses that mark where detail is wanted, a tool to edit them with, and a soft mask of them: 0
    inside and 255 outside, unless it is inverted. */
class EllipseAddon : public SxEllipseToolCallback, public AddonCallback
{
public:
    using AddonCallback::AddonCallback;

    void ellipsesChanged() override;
    std::vector<SxEllipseShape>& getEllipses() override { return ellipses; }

    virtual void deselectAll();

    /** False for an add-on whose ellipses the user does not edit. */
    virtual bool hasTool() const { return true; }

    /** One ellipse replaces what the mask holds, several are merged into it, none leaves it alone. */
    virtual void renderMask (SxImageAlphaByte&) const;

    bool toggleInvert() { return invertMask = ! invertMask; }
    void setInvert (bool inverted) { invertMask = inverted; }

    /** In the middle of the picture, and selected. */
    SxEllipseShape makeDefaultEllipse() const;

    bool controlChanged (Component*) override;
    void attach (Layer*) override;
    void loadFromPropertySet (SxPropertySet&, LayerSaveOptions) override;
    void saveToPropertySet (SxPropertySet&, LayerSaveOptions) override;
    void sourceImageChanged (SxImageRgbaBytes*, bool) override { enableButtons(); }
    void destroyEffectUI() override { addEllipseButton = removeEllipseButton = nullptr; }
    void beginFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full) override;
    void endFullResolution (SxImageRgbaBytes* preview, SxImageRgbaBytes* full) override;
    void render (LayerRenderParams&) override;

    /** In pixels of the picture that is being rendered. */
    std::vector<SxEllipseShape> ellipses;

    bool maskEnabled = true;
    bool invertMask = false;

    /** Of the size of the layer's last render; null before the first. */
    SxRef<SxImageAlphaByte> detailMask;

    /** The layer owns it. */
    Component::SafePointer<SxEllipseTool> ellipseTool;

private:
    SxPoint getDocumentSize() const;
    int getMaxEllipses() const;
    void addOptions (Layer&);
    void enableButtons();
    void showTool();

    Button *addEllipseButton = nullptr, *removeEllipseButton = nullptr; // in the tool's options
};
