#include "dormant/extras/tools/ToolCallOut.h"

#include "framework/core/SxPoint.h"
#include "framework/presets/PanelParts.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/host/DocumentHost.h"
#include "framework/widgets/panels/SxLayoutComponent.h"

ToolCallOut::ToolCallOut() = default;
ToolCallOut::~ToolCallOut() { close(); }

SxLayoutComponent* ToolCallOut::createContent (int height)
{
    close();
    content = std::make_unique<SxLayoutComponent> (false, false);
    content->setSize (250, height);
    return content.get();
}

void ToolCallOut::show (const String& name, SxControlChangedCallback* listener, DocumentHost& view,
                        const SxPoint& viewPoint, int distanceBelow, int distanceAbove)
{
    auto* main = findMainComponent (view.getViewComponent());
    const auto point = main->getLocalPoint (&view.getViewComponent(), Point<float> (viewPoint.x, viewPoint.y)).toInt();
    const bool hasRoomBelow = point.y + distanceBelow + content->getHeight() < main->getHeight();

    box = new SxCallOutBox (*content, { point.x, point.y + (hasRoomBelow ? distanceBelow : -distanceAbove), 5, 5 },
                            main, true);
    box->setName (name);
    box->fillAlpha = 0.75f;
    box->closeListener = listener;
    box->swallowsClosingClick = true;
    box->beginModal();
}

void ToolCallOut::close()
{
    if (box != nullptr)
        box->endModal();

    box.deleteAndZero();
    content = nullptr;
}
