#pragma once

#include "dormant/extras/tools/DabbingTool.h"
#include "framework/core/SxRgbaPixel.h"

/** Paints one colour into the picture of its owner, or erases from it. The mouse cursor is the brush. */
class SxColorBrushTool : public DabbingTool
{
public:
    SxColorBrushTool (const String& name, const Image& normal, const Image& over, const Image& down, bool erases);

    void setBrushColour (SxRgbaPixel colour) { brushColour = colour; }
    void refreshToolState() override;
    void paintOverlay (Graphics&, const SxRect& visibleArea) override;

    SxColorBrushToolCallback* colorCallback = nullptr;
    SxRgbaPixel brushColour { 255, 255, 0, 0 };
    bool previewHidden = false;

private:
    SxBrushToolCallback* getCallback() const override { return colorCallback; }
    void stamp (const SxPoint&, float pressure) override;
    SxImageRgbaBytes* getTarget() const { return colorCallback != nullptr ? colorCallback->getColourImage() : nullptr; }
};
