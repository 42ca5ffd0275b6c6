#include "dormant/extras/addons/BrushPointListAddonEffectUI.h"

#include "dormant/controls/sliders/SxLabelSliderPro.h"
#include "dormant/extras/addons/BrushControls.h"

void BrushPointListAddonEffectUI::createTools (Layer*)
{
    if (brushOnTool != nullptr)
        return;

    createBrushes (0.2f, paintMaskTooltip, eraseMaskTooltip);
    brushOnTool->toolCallback = brushOffTool->toolCallback = this;
}

void BrushPointListAddonEffectUI::attach (Layer* layer)
{
    if (attachedFlag)
        return;

    createTools (layer);
    addToolsTo (*layer);
    setBrushes (sharedBrushSize);
}

void BrushPointListAddonEffectUI::buildEffectUI (SxLayoutComponent* page)
{
    createTools (ownerLayer);
    uiBuilt = false;

    addToolStrip (*page, *ownerLayer, { brushOnTool, brushOffTool }, { 62, 114, 167 }, "Reset all paint strokes");
    sizeRow = addSizeRow (*page, "manualBrushSizeSlider02", &sharedBrushSize, this, brushSizeTooltip);
    opacityRow = addShareRow (*page, "manualBrushOpacitySlider02", "Brush Opacity", &sharedBrushOpacity, this,
                              brushOpacityTooltip);

    setBrushes (sharedBrushSize);
    selectTool (selectedTool != 0 ? brushOffTool : brushOnTool);
    uiBuilt = true;
}

void BrushPointListAddonEffectUI::destroyEffectUI()
{
    uiBuilt = false;
    sizeRow = opacityRow = nullptr;
    BrushPointListAddon::destroyEffectUI();
}

void BrushPointListAddonEffectUI::updateEffectUI()
{
    for (auto* row : { sizeRow.getComponent(), opacityRow.getComponent() })
        if (row != nullptr)
            row->updateComponent();
}

bool BrushPointListAddonEffectUI::controlChanged (Component* control)
{
    setBrushes (sharedBrushSize, sharedBrushOpacity);

    if (control != nullptr && control->getName() == "resetToolButton")
        resetStrokes();

    updateEffectUI();
    return false;
}

void BrushPointListAddonEffectUI::toolActivated (Component* tool, bool on)
{
    if (! on || ! uiBuilt)
        return;

    selectedTool = tool == brushOffTool.getComponent() ? 1 : 0;
    ownerLayer->controlChanged (tool);
}

bool BrushPointListAddonEffectUI::keyPressed (int keyCode)
{
    if (brushOnTool == nullptr)
        return false;

    selectBrushByKey (keyCode);

    if (! stepBrushSize (sharedBrushSize, keyCode))
        return false;

    setBrushes (sharedBrushSize);
    updateEffectUI();
    return true;
}

void BrushPointListAddonEffectUI::loadFromPropertySet (SxPropertySet& set, LayerSaveOptions)
{
    loadBrushSettings (set, sharedBrushSize, sharedBrushOpacity, selectedTool, { 0, 1 });
    setBrushes (sharedBrushSize);
}

void BrushPointListAddonEffectUI::saveToPropertySet (SxPropertySet& set, LayerSaveOptions)
{
    saveBrushSettings (set, sharedBrushSize, sharedBrushOpacity, selectedTool);
}
