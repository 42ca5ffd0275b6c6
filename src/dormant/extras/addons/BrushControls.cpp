#include "dormant/extras/addons/BrushControls.h"

#include "dormant/controls/RowParts.h"
#include "dormant/controls/brushes/SxProBrushSizeSlider.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

SxSlider* addOptionSlider (SxTool& tool, Layer& layer, const String& name, Rectangle<int> bounds)
{
    auto* slider = new SxSlider (name, nullptr);
    getOptionsOf (tool).addAndMakeVisible (slider);
    slider->setBounds (bounds);
    slider->addSliderListener (&layer);
    return slider;
}

SxSlider* addSizeOption (SxTool& tool, Layer& layer, float size, const String& captionBounds, Rectangle<int> bounds)
{
    addRowCaption (getOptionsOf (tool), "brushSize", "Brush Size:", captionBounds);
    auto* slider = addOptionSlider (tool, layer, "manualBrushSizeSlider", bounds);
    slider->slider->setRange (leastBrushSize, largestBrushSize, 1);
    showBrushSize (slider, size);
    return slider;
}

SxSlider* addMaskOptions (SxTool& tool, Layer& layer, int number, float size)
{
    auto* slider = addSizeOption (tool, layer, size, "0, 3, left + 190, top + 23", { 65, 5, 150, 21 });

    auto& options = getOptionsOf (tool);
    const String suffix (number), label = "strokesLabel" + suffix, fill = "fillButton" + suffix,
                                  clear = "clearButton" + suffix;
    const String rest (", 5, left + 65, top+20");

    addRowCaption (options, label, "Mask:", "220, 3, left + 42, top + 23");
    addTextButton (options, layer, fill, "Fill", "Fill in the stroke mask. Will put paint on the entire image.",
                   label + ".right + 1" + rest);
    addTextButton (options, layer, clear, "Clear", "Clear the stroke mask. Will clear any paint strokes off the image.",
                   fill + ".right + 7" + rest);
    addTextButton (options, layer, "invertButton" + suffix, "Invert", "Invert the strokes in the image.",
                   clear + ".right + 7" + rest);
    return slider;
}

void showBrushSize (SxSlider* slider, float size)
{
    if (slider != nullptr)
        slider->slider->setValue (size, dontSendNotification);
}

static SxLabelSliderPro* addRow (SxLayoutComponent& page, SxLabelSliderPro* row, float* value,
                                 Slider::Listener* listener, const String& tooltip)
{
    row->setModelValue (value);
    row->setSliderListener (listener);
    row->slider->setTooltip (tooltip);
    row->updateComponent();
    page.addControl (row, false);
    return row;
}

SxLabelSliderPro* addSizeRow (SxLayoutComponent& page, const String& name, float* size, Slider::Listener* listener,
                              const String& tooltip)
{
    auto* row = new SxProBrushSizeSlider (name, nullptr, "Brush Size");
    row->setRange (leastBrushSize, largestBrushSize, 0);
    return addRow (page, row, size, listener, tooltip);
}

SxLabelSliderPro* addShareRow (SxLayoutComponent& page, const String& name, const String& caption, float* share,
                               Slider::Listener* listener, const String& tooltip)
{
    auto* row = new SxLabelSliderPro (name, nullptr, caption);
    row->setRange (0, 1, 0);
    return addRow (page, row, share, listener, tooltip);
}

bool stepBrushSize (float& size, int keyCode, float step)
{
    const float change = keyCode == '[' ? -step : keyCode == ']' ? step : 0;
    const float stepped = jlimit (leastBrushSize, largestBrushSize, size + change);
    return change != 0 && std::exchange (size, stepped) != stepped;
}
