#include "dormant/extras/addons/RavelleBrushPointListAddon.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/palettes/SxLabelColorPickerWithColorHistory.h"
#include "dormant/extras/addons/BrushControls.h"
#include "framework/appframe/GenericAppComponent.h"
#include "framework/tools/ColorHistoryAddon.h"
#include "framework/tools/SxTabController.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/colour/SxColorPicker.h"
#include "framework/widgets/fields/SxSlider.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

// The colour add-on's tools, their options and its settings pages.

namespace
{
const char* const pickerName = "RavelleBrushColorPicker";
const char* const resetTooltip = "Resets all paint strokes";
const char* const sizeKeyTooltip = "Increase the size of the brush strokes : keyboard ( ] )";

bool frameHasToolTab()
{
    auto* main = GenericAppComponent::getInstance();
    return main != nullptr && main->hasToolTab();
}

ColorHistoryAddon* findColourHistory()
{
    auto* main = GenericAppComponent::getInstance();
    return main != nullptr ? main->colourHistory.get() : nullptr;
}

bool isBrushRow (const String& name)
{
    return StringArray { "manualBrushSizeSlider01", "manualBrushSizeSlider02", "manualBrushOpacitySlider01",
                         "manualBrushOpacitySlider02" }
        .contains (name);
}

void pushUndoStateFor (const Layer& layer)
{
    if (auto* document = findDocumentOf (layer))
        document->pushUndoState();
}
}

// Tools

void RavelleBrushPointListAddon::createTools (Layer*)
{
    createToolsWith ("Paint using a custom color : keyboard ( B )", "icon_Mtab_brush-on");
}

void RavelleBrushPointListAddon::createToolsWith (const String& paintTooltip, const String& paintPicture)
{
    if (brushOnTool != nullptr)
        return;

    createBrushes (sharedBrushSoftness, paintTooltip, "Erase the paint : keyboard ( E )", paintPicture);

    eyeDropperTool = createTool<SxEyeDropperTool> (
        "eyeDropperTool", "icon_Mtab_eye-dropper",
        "Color Selection Tool is a quick way to isolate areas for fast and accurate painting. Example: If you choose a "
        "green color a mask is created for all the green areas found in the image, to add more colors to the mask hold "
        "the SHIFT key and click on the new color. You can also select this tool with keyboard ( I ).",
        this);
    setRelativeBounds (*eyeDropperTool, "0, 0, left + 50, top + 27");
    keepTool (eyeDropperTool);

    for (auto* tool : getTools())
        tool->toolCallback = this;
}

void RavelleBrushPointListAddon::addToolOptions (SxTool& tool, Layer& layer)
{
    addResetToolButton (getOptionsOf (tool), layer, resetTooltip, "0, 3, left + 20, top + 20");

    auto* size = addSizeOption (tool, layer, sharedBrushSize, "30, 3, left + 190, top + 23", { 95, 5, 120, 21 });
    size->setModelValue (&sharedBrushSize);
    size->slider->setTooltip (sizeKeyTooltip);

    addRowCaption (getOptionsOf (tool), "brushOpacity", "Opacity:", "210, 3, left + 90, top + 23");
    auto* opacity = addOptionSlider (tool, layer, "manualBrushOpacitySlider", { 262, 5, 120, 21 });
    opacity->setModelValue (&sharedBrushOpacity);
    opacity->slider->setTooltip (brushOpacityTooltip);
    tool.refreshUI();
}

void RavelleBrushPointListAddon::attach (Layer* layer)
{
    if (attachedFlag)
        return;

    createTools (layer);

    if (addToolsTo (*layer) && frameHasToolTab())
    {
        addToolOptions (*brushOnTool, *layer);
        addToolOptions (*brushOffTool, *layer);
    }

    setBrushes (sharedBrushSize);
}

void RavelleBrushPointListAddon::activateSelectedTool()
{
    if (selectedTool >= noTool && selectedTool <= selectionTool)
        selectTool (selectedTool == noTool ? nullptr : getTools()[(size_t) selectedTool]);
}

void RavelleBrushPointListAddon::toolActivated (Component* tool, bool on)
{
    if (! on || ! uiBuilt)
        return;

    const auto tools = getTools();
    selectedTool = (int) (std::find (tools.begin(), tools.end(), tool) - tools.begin());
    ownerLayer->controlChanged (tool);
}

bool RavelleBrushPointListAddon::keyPressed (int keyCode)
{
    if (brushOnTool == nullptr)
        return false;

    selectBrushByKey (keyCode);

    if (isLetter (keyCode, 'I'))
        selectTool (eyeDropperTool);

    if (! stepBrushSize (sharedBrushSize, keyCode, sharedBrushSize < 50 ? 6 : 12))
        return false;

    setBrushes (sharedBrushSize);
    updateEffectUI();
    return true;
}

// Settings pages

void RavelleBrushPointListAddon::addBrushRows (SxLayoutComponent& page, const String& suffix, const String& sizeTooltip)
{
    addSizeRow (page, "manualBrushSizeSlider" + suffix, &sharedBrushSize, this, sizeTooltip);
    addShareRow (page, "manualBrushOpacitySlider" + suffix, "Brush Opacity", &sharedBrushOpacity, this,
                 brushOpacityTooltip);
}

void RavelleBrushPointListAddon::addColourRow (SxLayoutComponent& page)
{
    auto* history = findColourHistory();

    if (history == nullptr)
        return;

    colourPickerRow =
        new SxLabelColorPickerWithColorHistory (pickerName, "Brush Color", history, &currentColour, false, false);
    colourPickerRow->controlCallback = &controlListener;
    colourPickerRow->paletteLabel->setText (paletteLabelText, dontSendNotification);
    colourPickerRow->picker->setTooltip ("Click to choose a color to paint on your image");
    page.addControl (colourPickerRow, false);
}

void RavelleBrushPointListAddon::addSelectionRows (SxLayoutComponent& page)
{
    // The add-on hears this slider through the layer.
    addShareRow (page, "hueVarianceSlider", "Color Variance", &sharedHueVariance, ownerLayer,
                 "Move the slider right to add similar colors to the mask or move left to reduce the amount");

    clearSelectionButton = new SxThreeImageButton ("clearSelectionButton", "Clear Selection", false);
    setRelativeBounds (*clearSelectionButton, "15, 0, left + 214, top + 23");
    clearSelectionButton->addListener (ownerLayer);
    clearSelectionButton->setEnabled (false);
    clearSelectionButton->setTooltip (
        "Remove the Color Selection mask (You can also press X in the top left corner of your image)");
    page.addControl (clearSelectionButton, true);
}

void RavelleBrushPointListAddon::buildEffectUI (SxLayoutComponent* panel)
{
    createTools (ownerLayer);
    settingsPanel = panel;
    uiBuilt = false;

    toolTabs = new SxTabController (&selectedTool, "toolEffectTabController");
    toolTabs->setSize (230, 200);
    auto& pages = toolTabs->pages;

    while (pages.size() < getTools().size())
        pages.emplace_back (new SxLayoutComponent (true, false))->resetContent (0, 0);

    if (! frameHasToolTab())
    {
        addToolStrip (*panel, *ownerLayer, { brushOnTool, brushOffTool, eyeDropperTool }, { 33, 86, 140, 194 },
                      resetTooltip);
        addBrushRows (*pages[paintTool], "01", {});
        addBrushRows (*pages[eraseTool], "02", sizeKeyTooltip);
        addSelectionRows (*pages[selectionTool]);
    }

    if (paintStyle() == SxStroke::paintStyle)
        addColourRow (*pages[paintTool]);

    // The panel scrolls, not the pages.
    for (auto* page : pages)
    {
        page->layoutControls();
        toolTabs->setSize (toolTabs->getWidth(), jmax (toolTabs->getHeight(), page->inner->getHeight()));
    }

    panel->addControl (toolTabs, false);
    toolTabs->updateComponent();
    setBrushes (sharedBrushSize);
    activateSelectedTool();
    uiBuilt = true;
}

void RavelleBrushPointListAddon::updateEffectUI()
{
    for (auto* tool : getTools())
        if (tool != nullptr)
            tool->refreshUI();

    if (toolTabs != nullptr)
        toolTabs->updateComponent();
}

void RavelleBrushPointListAddon::leaveColourHistory()
{
    if (auto* history = colourPickerRow != nullptr ? findColourHistory() : nullptr)
        history->setChangedCallback (nullptr);
}

void RavelleBrushPointListAddon::destroyEffectUI()
{
    const auto tools = getTools();

    for (size_t i = 0; i < tools.size(); ++i)
        if (tools[i] != nullptr && tools[i]->isActive())
            selectedTool = (int) i;

    uiBuilt = false;
    leaveColourHistory();
    StrokeListAddon::destroyEffectUI();

    clearSelectionButton = nullptr;
    colourPickerRow = nullptr;
    settingsPanel = nullptr;
    toolTabs = nullptr;
}

// Changes

void RavelleBrushPointListAddon::colourChanged (Component* picker, SxRgbaPixel colour)
{
    currentColour = colour;
    ownerLayer->controlChanged (picker);
}

bool RavelleBrushPointListAddon::controlChanged (Component* control)
{
    const String name = control != nullptr ? control->getName() : String();
    saveColourSetting();
    setBrushes (sharedBrushSize, sharedBrushOpacity);

    if (name == pickerName && colourPickerRow != nullptr)
    {
        paletteLabelText = colourPickerRow->paletteLabel->getText();
        pushUndoStateFor (*ownerLayer);
        return true;
    }

    if (isBrushRow (name))
        pushUndoStateFor (*ownerLayer);
    else if (name == "resetToolButton")
        resetStrokes();
    else
        useMaskButton (name);

    updateEffectUI();

    if (settingsPanel != nullptr && (name == "brushOnTool" || name == "brushOffTool"))
        settingsPanel->relayout();

    return false;
}
