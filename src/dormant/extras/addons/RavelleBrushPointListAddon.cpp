#include "dormant/extras/addons/RavelleBrushPointListAddon.h"

#include "dormant/effects/records/StoredRecords.h"
#include "dormant/effects/support/Bytes.h"
#include "dormant/extras/addons/BrushControls.h"
#include "framework/core/Polyline.h"
#include "framework/presets/PanelParts.h"

// The colour add-on's strokes and what it keeps; its tools and pages have a file of their own.

namespace
{
const char* const noPaletteText = "Color Palette : ";
const char* const paletteKey = "SxLabelColorPickerWithColorHistoryPaletteName";

struct Channel
{
    const char *settingKey, *layerKey;
    uint8 SxRgbaPixel::*byte;
};

constexpr Channel channels[] = { { "BrushAddonColor.red", "brushColor.red", &SxRgbaPixel::red },
                                 { "BrushAddonColor.green", "brushColor.green", &SxRgbaPixel::green },
                                 { "BrushAddonColor.blue", "brushColor.blue", &SxRgbaPixel::blue },
                                 { "BrushAddonColor.alpha", nullptr, &SxRgbaPixel::alpha } };

/** A fifth of the diameter apart. A stored stroke may be damaged: the limits keep their number within reason. */
std::vector<SxPoint> dabPlacesOf (const SxStroke& stroke)
{
    constexpr float farthest = 50000, leastSpacing = 0.5f;
    auto line = stroke.mLine;

    for (auto& point : line)
        clampPointToRect (point, { -farthest, -farthest, farthest, farthest });

    return resamplePolyline (line, jmax (leastSpacing, stroke.mDiameter / 5));
}
}

float RavelleBrushPointListAddon::sharedBrushSize = usualBrushSize;
float RavelleBrushPointListAddon::sharedBrushOpacity = 1;
float RavelleBrushPointListAddon::sharedHueVariance = 0.5f;
int RavelleBrushPointListAddon::selectedTool = paintTool;

RavelleBrushPointListAddon::RavelleBrushPointListAddon (Layer* layer, int fill)
    : StrokeListAddon (layer, fill)
    , paletteLabelText (noPaletteText)
{
    if (auto* settings = findUserSettings())
        for (auto& channel : channels)
            currentColour.*channel.byte =
                (uint8) settings->getIntValue (channel.settingKey, currentColour.*channel.byte);
}

RavelleBrushPointListAddon::~RavelleBrushPointListAddon() { leaveColourHistory(); }

// Lines

void RavelleBrushPointListAddon::drawLineSegment (SxBrushLineTool* tool, const SxPoint& to, const SxPoint& from,
                                                  SxBrush* brush, bool erases)
{
    extendCurrentStroke (tool, to, sharedBrushSize);
    currentStroke.pointDiameters.push_back (sharedBrushSize);

    if (strokeObserver != nullptr)
        strokeObserver->drawLineSegment (tool, to, from, brush, erases);

    renderAround (to, std::trunc (sharedBrushSize * 0.5f + 1));
}

void RavelleBrushPointListAddon::lineFinished (SxBrushLineTool* tool, const std::vector<SxPoint>&)
{
    currentStroke.mColor = currentColour;
    currentStroke.mOpacity = sharedBrushOpacity;
    currentStroke.mDiameter = sharedBrushSize;
    currentStroke.hueVariance = sharedHueVariance;
    currentStroke.strokeStyle = styleOf (tool);
    endCurrentStroke (currentStroke);
    currentStroke.pointDiameters.clear();

    if (strokeObserver != nullptr)
        strokeObserver->lineFinished (tool, currentStroke.mLine);
}

void RavelleBrushPointListAddon::colourPicked (SxEyeDropperTool* tool, const SxPoint& point, bool shiftDown)
{
    if (strokeObserver != nullptr)
        strokeObserver->colourPicked (tool, point, shiftDown);
}

void RavelleBrushPointListAddon::drawInto (SxImageAlphaByte& mask, const std::vector<SxRavelleStroke>& list) const
{
    for (auto& stroke : list)
    {
        SxBrush brush (std::trunc (stroke.mDiameter), 0.2f, 0.75f);

        for (auto& place : dabPlacesOf (stroke))
        {
            if (stroke.strokeStyle == SxStroke::eraseStyle)
                mask.eraseDab (nullptr, place, brush, 1);
            else
                mask.paintDab (nullptr, place, 255, brush, 1);
        }
    }
}

// Settings

void RavelleBrushPointListAddon::saveColourSetting() const
{
    if (auto* settings = findUserSettings())
    {
        for (auto& channel : channels)
            settings->setValue (channel.settingKey, (int) (currentColour.*channel.byte));

        settings->saveIfNeeded();
    }
}

void RavelleBrushPointListAddon::saveToPropertySet (SxPropertySet& set, LayerSaveOptions)
{
    saveBrushSettings (set, sharedBrushSize, sharedBrushOpacity, selectedTool);
    set.setStringValue (paletteKey, paletteLabelText);

    for (auto& channel : channels)
        if (channel.layerKey != nullptr)
            set.setFloatValue (channel.layerKey, currentColour.*channel.byte);
}

void RavelleBrushPointListAddon::loadFromPropertySet (SxPropertySet& set, LayerSaveOptions)
{
    loadBrushSettings (set, sharedBrushSize, sharedBrushOpacity, selectedTool, { noTool, selectionTool });
    setBrushes (sharedBrushSize);
    paletteLabelText = set.getValue (paletteKey).isEmpty() ? noPaletteText : set.getValue (paletteKey);

    for (auto& channel : channels)
        if (channel.layerKey != nullptr)
            currentColour.*channel.byte = lowByte (readFloat (set, channel.layerKey, 120));
}
