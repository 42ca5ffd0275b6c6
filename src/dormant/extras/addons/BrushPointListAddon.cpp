#include "dormant/extras/addons/BrushPointListAddon.h"

#include "dormant/extras/addons/BrushControls.h"
#include "framework/widgets/fields/SxSlider.h"

float BrushPointListAddon::sharedBrushSize = usualBrushSize;
float BrushPointListAddon::sharedBrushOpacity = 1;

BrushPointListAddon::BrushPointListAddon (Layer* layer, int fill)
    : StrokeListAddon (layer, fill)
{
}

// Lines

void BrushPointListAddon::drawLineSegment (SxBrushLineTool* tool, const SxPoint& to, const SxPoint& from,
                                           SxBrush* brush, bool erases)
{
    currentStroke.mOpacity = sharedBrushOpacity;
    extendCurrentStroke (tool, to, sharedBrushSize);
    renderAround (to, sharedBrushSize * 0.5f + 1);

    if (strokeObserver != nullptr)
        strokeObserver->drawLineSegment (tool, to, from, brush, erases);
}

void BrushPointListAddon::lineFinished (SxBrushLineTool* tool, const std::vector<SxPoint>& points)
{
    SxStroke stroke (points, SxRgbaPixel(), sharedBrushOpacity);
    stroke.mDiameter = sharedBrushSize;
    stroke.strokeStyle = styleOf (tool);
    endCurrentStroke (std::move (stroke));

    if (strokeObserver != nullptr)
        strokeObserver->lineFinished (tool, points);

    if (redrawAfterStroke)
        ownerLayer->settingsChanged();
}

// Tools

void BrushPointListAddon::attach (Layer* layer)
{
    if (attachedFlag || brushOnTool != nullptr)
        return;

    createBrushes (sharedBrushSoftness, paintMaskTooltip, eraseMaskTooltip);
    addToolsTo (*layer);

    sizeSlider1 = addMaskOptions (*brushOnTool, *layer, 1, sharedBrushSize);
    sizeSlider2 = addMaskOptions (*brushOffTool, *layer, 2, sharedBrushSize);
    sizeSlider1->slider->setTooltip (brushSizeTooltip);
    sizeSlider2->slider->setTooltip ("Changes the diameter of the brush.");
    applyBrushSize();
}

void BrushPointListAddon::applyBrushSize()
{
    setBrushes (sharedBrushSize);
    showBrushSize (sizeSlider1, sharedBrushSize);
    showBrushSize (sizeSlider2, sharedBrushSize);
}

bool BrushPointListAddon::controlChanged (Component* control)
{
    for (auto& row : { sizeSlider1, sizeSlider2 })
    {
        if (row != nullptr && control == row->slider)
        {
            sharedBrushSize = (float) row->slider->getValue();
            applyBrushSize();
        }
    }

    if (control != nullptr)
        useMaskButton (control->getName());

    return false;
}

bool BrushPointListAddon::keyPressed (int keyCode)
{
    if (drawing || brushOnTool == nullptr || ! stepBrushSize (sharedBrushSize, keyCode))
        return false;

    applyBrushSize();
    return true;
}
