#include "dormant/extras/addons/LineBrushAddon.h"

#include "dormant/effects/records/StoredRecords.h"
#include "dormant/extras/addons/BrushControls.h"
#include "dormant/extras/tools/CanvasAreas.h"
#include "framework/widgets/host/WaitForPreview.h"

static const char *const sizeKey = "RavelleBrushBrushSize", *const opacityKey = "RavelleBrushBrushOpacity",
                         *const toolKey = "RavelleBrushSelectedTool";

static bool holdsTool (const Layer& layer, const SxTool* tool)
{
    return std::find (layer.tools.begin(), layer.tools.end(), tool) != layer.tools.end();
}

LineBrushAddon::LineBrushAddon (Layer* layer, int fill)
    : AddonCallback (layer)
    , fillState (fill)
{
}

// Tools that were made for a settings page alone have no other owner.
LineBrushAddon::~LineBrushAddon()
{
    for (auto& tool : ownTools)
        if (! holdsTool (*ownerLayer, tool))
            tool.deleteAndZero();
}

// Tools

void LineBrushAddon::createBrushes (float softness, const String& paintTooltip, const String& eraseTooltip,
                                    const String& paintPicture)
{
    brushOnTool = createBrushTool<SxBrushLineTool> (false, softness, paintTooltip, paintPicture);
    brushOffTool = createBrushTool<SxBrushLineTool> (true, softness, eraseTooltip);

    for (auto* tool : getBrushes())
    {
        tool->lineCallback = this;
        keepTool (tool);
    }
}

void LineBrushAddon::keepTool (SxTool* tool) { ownTools.emplace_back (tool); }

std::vector<SxBrushLineTool*> LineBrushAddon::getBrushes() const
{
    if (brushOnTool == nullptr || brushOffTool == nullptr)
        return {};

    return { brushOnTool, brushOffTool };
}

bool LineBrushAddon::addToolsTo (Layer& layer)
{
    if (holdsTool (layer, brushOnTool))
        return false;

    for (auto& tool : ownTools)
        layer.addTool (tool, true);

    return true;
}

void LineBrushAddon::destroyEffectUI()
{
    if (! ownTools.empty())
        activateTool (*ownerLayer, nullptr);

    for (auto& tool : std::exchange (ownTools, {}))
    {
        ownerLayer->removeTool (tool);
        tool.deleteAndZero();
    }
}

void LineBrushAddon::setBrushes (float size)
{
    for (auto* tool : getBrushes())
        tool->setBrushSize (size);
}

void LineBrushAddon::setBrushes (float size, float opacity)
{
    setBrushes (size);

    for (auto* tool : getBrushes())
        tool->setBrushOpacity (opacity);
}

void LineBrushAddon::refreshActiveTool()
{
    for (auto* tool : getBrushes())
        if (tool->isActive())
            tool->refreshToolState();
}

void LineBrushAddon::selectTool (SxTool* tool)
{
    activateTool (*ownerLayer, tool);
    ownerLayer->setActiveTool (tool);
}

// Key codes of letters are small ones on some platforms.
bool LineBrushAddon::isLetter (int keyCode, char capital)
{
    return keyCode == capital || keyCode == capital + ('a' - 'A');
}

void LineBrushAddon::selectBrushByKey (int keyCode)
{
    if (isLetter (keyCode, 'B') || isLetter (keyCode, 'O'))
        selectTool (brushOnTool);
    else if (isLetter (keyCode, 'E'))
        selectTool (brushOffTool);
}

// Strokes

std::vector<SxPoint>& LineBrushAddon::takeRecentPoints (std::vector<SxPoint>& points)
{
    return points = std::exchange (recentPoints, {});
}

void LineBrushAddon::sourceImageChanged (SxImageRgbaBytes*, bool)
{
    cachedObject = nullptr;
    refreshActiveTool();
}

void LineBrushAddon::useMaskButton (const String& name)
{
    waitForPreview();
    const bool fills = name == "fillButton1" || name == "fillButton2";

    if (fills || name == "clearButton1" || name == "clearButton2")
    {
        fillState = fills ? 1 : 0;
        clearStrokes();
    }
    else if (name == "invertButton1" || name == "invertButton2")
    {
        invertStrokes();
    }
}

void LineBrushAddon::resetStrokes()
{
    waitForPreview();
    clearStrokes();

    for (auto* tool : getBrushes())
        tool->linePoints.clear();
}

void LineBrushAddon::renderAround (const SxPoint& point, float radius) const
{
    SxRect area = squareAround (point, radius);

    if (const auto& image = ownerLayer->workingImage)
        area.clipTo ({ 0, 0, (float) image->width - 1, (float) image->height - 1 });

    requestRender (area);
}

// Settings

void LineBrushAddon::saveBrushSettings (SxPropertySet& set, float size, float opacity, int tool)
{
    set.setFloatValue (sizeKey, size);
    set.setFloatValue (opacityKey, opacity);
    set.setIntValue (toolKey, tool);
}

void LineBrushAddon::loadBrushSettings (const SxPropertySet& set, float& size, float& opacity, int& tool,
                                        Range<int> tools)
{
    size = jlimit (leastBrushSize, largestBrushSize, readFloat (set, sizeKey, usualBrushSize));
    opacity = jlimit (0.0f, 1.0f, readFloat (set, opacityKey, 1));
    tool = tools.clipValue (set.getIntValue (toolKey));
}
