#include "dormant/extras/addons/AddonParts.h"

#include "dormant/controls/RowParts.h"
#include "framework/widgets/base/SxComponent.h"
#include "framework/widgets/buttons/SxImageButton.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/panels/SxLayoutComponent.h"
#include "framework/widgets/pictures/SxImageComponent.h"

namespace
{
class ToolStrip : public SxImageComponent
{
public:
    ~ToolStrip() override
    {
        for (int i = getNumChildComponents(); --i >= 0;)
            if (dynamic_cast<SxTool*> (getChildComponent (i)) != nullptr)
                removeChildComponent (i);
    }
};
}

LayerCallback* findDocumentOf (const Layer& layer)
{
    auto* host = AppHost::getInstance();
    return layer.layerCallback != nullptr || host == nullptr ? layer.layerCallback : host->getLayerCallback();
}

void activateTool (const Layer& layer, SxTool* tool)
{
    if (auto* document = findDocumentOf (layer))
        document->setActiveTool (tool);
}

Component& getOptionsOf (SxTool& tool)
{
    setRelativeBounds (*tool.toolUIComponent, "0, 0, parent.width, parent.height");
    return *tool.toolUIComponent;
}

void addTextButton (Component& parent, Layer& layer, const String& name, const String& caption, const String& tooltip,
                    const String& bounds, ButtonColours colours)
{
    auto* button = new SxRoundRectangleButton (name, caption, tooltip, 3, SxRgbaPixel (colours.outline),
                                               SxRgbaPixel (colours.outlinePressed), SxRgbaPixel (colours.fill),
                                               SxRgbaPixel (colours.fillPressed));
    addToRow (parent, button, bounds)->addListener (&layer);
}

SxImageButton* addPictureButton (Component& parent, Layer& layer, const String& name, const String& picture,
                                 const String& hoverPicture, const String& tooltip, const String& bounds)
{
    auto* button = addToRow (parent, new SxImageButton (name), bounds);
    button->setImages (false, true, true, getInterfaceImage (picture), 1.0f, {}, getInterfaceImage (hoverPicture), 1.0f,
                       {}, getInterfaceImage (picture + "_active"), 1.0f, {});
    button->setTooltip (tooltip);
    button->addListener (&layer);
    return button;
}

void addResetToolButton (Component& parent, Layer& layer, const String& tooltip, const String& bounds)
{
    addPictureButton (parent, layer, "resetToolButton", "icon_Mtab_reset", "icon_Mtab_reset", tooltip, bounds);
}

void addToolStrip (SxLayoutComponent& page, Layer& layer, const std::vector<SxTool*>& tools,
                   const std::vector<int>& lefts, const String& resetTooltip)
{
    auto* title = addRowCaption (page, "toolsLabel", "Brushes", "2, 0, left + 190, top + 23");
    page.removeChildComponent (title);
    page.addControl (title, true);
    page.setControlBottomSpace (title, -22);

    auto* strip = new ToolStrip();
    strip->setImage (getInterfaceImage (tools.size() == 2 ? "tool_divider_3" : "tool_divider_2or4"),
                     RectanglePlacement::stretchToFit);
    setRelativeBounds (*strip, "-3, 15, left + 251, top + 47");
    page.addControl (strip, true);
    page.setControlTopSpace (strip, 14);

    const auto boundsOf = [&] (size_t index) { return String (lefts[index]) + ", 3, left + 24, top + 24"; };

    for (size_t i = 0; i < tools.size(); ++i)
        addToRow (*strip, tools[i], boundsOf (i));

    addResetToolButton (*strip, layer, resetTooltip, boundsOf (tools.size()));
}
