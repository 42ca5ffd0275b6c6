#include "dormant/controls/buttons/SxToolHoldingComponent.h"

#include "dormant/controls/RowParts.h"
#include "framework/core/Resources.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/host/AppHost.h"
#include "framework/widgets/host/LayerCallback.h"
#include "framework/widgets/pictures/SxImageComponent.h"

SxToolHoldingComponent::SxToolHoldingComponent (const String& name, const String& caption, SxTool* first,
                                                SxTool* second)
    : SxComponent (name)
{
    if (first == nullptr)
        return;

    setRelativeBounds (*this, "0, 0, left + parent.width, top + 50");
    auto* divider = addToRow (*this, new SxImageComponent(), "5, 15, left + 251, top + 47");
    divider->setImage (getInterfaceImage (second == nullptr ? "tool_divider_1" : "tool_divider_2or4"),
                       RectanglePlacement::stretchToFit);
    addRowCaption (*this, "SxLabelSliderLabel", caption); // over the plate's upper edge

    const auto addTool = [&] (SxTool* tool, const String& left)
    { tools.push_back (addToRow (*divider, tool, left + ", 0, left + 50, top + 30")); };
    addTool (first, second == nullptr ? "100" : "parent.width * 0.385 - (50 / 2)");

    if (second != nullptr)
        addTool (second, "parent.width * 0.61 - (50 / 2)");
}

// The document must not be left with a tool that goes with the row.
SxToolHoldingComponent::~SxToolHoldingComponent()
{
    auto* host = AppHost::getInstance();
    auto* document = host != nullptr ? host->getLayerCallback() : nullptr;

    for (auto* plate : getChildren())
        for (auto* child : plate->getChildren())
            if (auto* tool = dynamic_cast<SxTool*> (child); tool != nullptr && tool->isActive() && document != nullptr)
                document->setActiveTool (nullptr);
}
