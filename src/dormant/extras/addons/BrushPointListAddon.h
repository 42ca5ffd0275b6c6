#pragma once

#include "dormant/extras/addons/StrokeListAddon.h"

class SxSlider;

/** Gives a layer a brush and an eraser whose strokes it can draw into a mask of any size. Their options lie in the tool
    strip. */
class BrushPointListAddon : public StrokeListAddon<SxStroke>
{
public:
    BrushPointListAddon (Layer*, int fillState);

    void drawLineSegment (SxBrushLineTool*, const SxPoint& to, const SxPoint& from, SxBrush*, bool erases) override;
    void lineFinished (SxBrushLineTool*, const std::vector<SxPoint>&) override;
    bool keyPressed (int keyCode) override;

    bool controlChanged (Component*) override;
    void attach (Layer*) override;
    void loadFromPropertySet (SxPropertySet&, LayerSaveOptions) override {}
    void saveToPropertySet (SxPropertySet&, LayerSaveOptions) override {}

    // One for all of these add-ons
    static float sharedBrushSize, sharedBrushOpacity;
    static constexpr float sharedBrushSoftness = 1;

    /** The whole layer is rendered after each line. */
    bool redrawAfterStroke = false;

    /** Hears of segments and finished lines after the add-on; not owned. */
    SxBrushLineToolCallback* strokeObserver = nullptr;

private:
    void drawInto (SxImageAlphaByte& mask, const std::vector<SxStroke>& list) const override
    {
        mask.drawStrokes (list);
    }
    void applyBrushSize();

    Component::SafePointer<SxSlider> sizeSlider1, sizeSlider2; // in the tools' options
};
