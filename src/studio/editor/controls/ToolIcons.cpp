#include "studio/editor/controls/ToolIcons.h"

#include "framework/core/Resources.h"

namespace
{
constexpr int size = 64;
constexpr float lineWidth = 4.0f;
const Colour activeColour (0xff51c4d4), idleColour (0xffc8c8c8);

/** Only the shape of the picture counts. */
void drawTinted (Graphics& g, const String& name, Rectangle<float> area)
{
    const auto picture = getInterfaceImage (name);

    if (picture.isValid())
        g.drawImage (picture, area, RectanglePlacement::centred, true);
}

template <class Draw>
Image makeIcon (bool active, Draw&& draw)
{
    Image icon (Image::ARGB, size, size, true);
    Graphics g (icon);
    g.setColour (activeColour.withAlpha (0.18f));

    if (active)
        g.fillRoundedRectangle (icon.getBounds().toFloat(), 8.0f); // 4 as shown

    g.setColour (active ? activeColour : idleColour);
    draw (g);
    return icon;
}

void drawNewBridge (Graphics& g)
{
    g.fillRect (Rectangle<float> (10, 16, 6, 32));
    g.fillRect (Rectangle<float> (48, 16, 6, 32));
    g.fillRect (Rectangle<float> (16, 37, 32, 6));
    g.fillRect (Rectangle<float> (30, 14, 4, 16));
    g.fillRect (Rectangle<float> (24, 20, 16, 4));
}

void drawBridgeEnds (Graphics& g)
{
    g.drawLine (19, 45, 45, 19, 6.0f);
    g.fillEllipse (9, 41, 14, 14);
    g.fillEllipse (41, 9, 14, 14);
}

/** A lasso with room for a sign at its lower right. */
void drawSmallLasso (Graphics& g) { drawTinted (g, "tool_lasso", { 4, 6, 40, 40 }); }

void drawCapture (Graphics& g)
{
    drawSmallLasso (g);
    g.drawRoundedRectangle (35, 38, 22, 18, 2.0f, 3.0f);
    Path hill;
    hill.addTriangle (38, 53, 45, 44, 54, 53);
    g.fillPath (hill);
}

void drawSimplify (Graphics& g)
{
    drawSmallLasso (g);
    g.drawEllipse (37, 37, 19, 19, 3.0f);
    g.drawLine (40, 53, 53, 40, 3.0f);
}
} // namespace

Image makeToolIcon (KelvaneDesignEditor::Tool tool, bool active)
{
    return makeIcon (active,
                     [tool] (Graphics& g)
                     {
                         switch (tool)
                         {
                             case KelvaneDesignEditor::selectTool:
                                 return drawTinted (g, "tool_move", { 10, 10, 44, 44 });
                             case KelvaneDesignEditor::textTool:
                                 return drawTinted (g, "tool_text-placement", { -18, 5, 100, 54 });
                             case KelvaneDesignEditor::ellipseTool: return g.drawEllipse (9, 14, 46, 36, lineWidth);
                             case KelvaneDesignEditor::squareTool:
                                 return g.drawRoundedRectangle (12, 12, 40, 40, 4, lineWidth);
                             case KelvaneDesignEditor::addBridgeTool: return drawNewBridge (g);
                             case KelvaneDesignEditor::editBridgesTool: return drawBridgeEnds (g);
                             case KelvaneDesignEditor::lassoTool: return drawTinted (g, "tool_lasso", { 9, 9, 46, 46 });
                             case KelvaneDesignEditor::captureTool: return drawCapture (g);
                             case KelvaneDesignEditor::simplifyTool: return drawSimplify (g);
                         }
                     });
}

Image makeOptionIcon (const String& picture, float scale, bool active)
{
    return makeIcon (active,
                     [&] (Graphics& g)
                     {
                         const auto bounds = getInterfaceImage (picture).getBounds().toFloat() * scale;
                         drawTinted (g, picture, bounds.withCentre ({ size / 2, size / 2 }));
                     });
}
