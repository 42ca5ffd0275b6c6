#pragma once

#include "dormant/extras/addons/AddonParts.h"
#include "framework/widgets/base/RelativeBounds.h"

class SxLabelSliderPro;

// The tools, sliders and keys that the brush add-ons have in common.

constexpr float leastBrushSize = 5, largestBrushSize = 250, usualBrushSize = 120;

constexpr const char* paintMaskTooltip = "Remove the effect on specific parts of the image.";
constexpr const char* eraseMaskTooltip = "Add back the effect that was removed.";
constexpr const char* brushSizeTooltip = "Increase the size of the brush strokes";
constexpr const char* brushOpacityTooltip = "Adjust the strength of the brush strokes";

/** The painting or the erasing one of an add-on's pair. */
template <class Tool>
Tool* createBrushTool (bool erases, float softness, const String& tooltip,
                       const String& paintPicture = "icon_Mtab_brush-on")
{
    auto* tool = createTool<Tool> (erases ? "brushOffTool" : "brushOnTool", erases ? "icon_Mtab_eraser" : paintPicture,
                                   tooltip, erases);
    tool->setBrushSoftness (softness);
    tool->maskPreviewHidden = true;
    setRelativeBounds (*tool, erases ? "48, 0, left + 50, top + 27" : "0, 0, left + 50, top + 27");
    return tool;
}

/** A slider for a tool's options, bound to nothing. */
SxSlider* addOptionSlider (SxTool&, Layer&, const String& name, Rectangle<int> bounds);

SxSlider* addSizeOption (SxTool&, Layer&, float size, const String& captionBounds, Rectangle<int> bounds);

/** The size, then Fill, Clear and Invert, whose names end in the number. Gives the size slider. */
SxSlider* addMaskOptions (SxTool&, Layer&, int number, float size);

/** Tells nobody; the slider may be null. */
void showBrushSize (SxSlider*, float size);

// Rows of a settings page
SxLabelSliderPro* addSizeRow (SxLayoutComponent&, const String& name, float* size, Slider::Listener*,
                              const String& tooltip);
SxLabelSliderPro* addShareRow (SxLayoutComponent&, const String& name, const String& caption, float* share,
                               Slider::Listener*, const String& tooltip);

/** Applies the key '[' or ']'. False for any other, and at the limit. */
bool stepBrushSize (float& size, int keyCode, float step = largestBrushSize / 10);
