#include "framework/tools/SxPanTool.h"

#include "framework/widgets/host/DocumentHost.h"

void SxPanTool::setActive (bool on)
{
    SxTool::setActive (on);

    if (on && documentView != nullptr)
        documentView->getViewComponent().setMouseCursor (MouseCursor::DraggingHandCursor);
}

void SxPanTool::canvasMouseDown (const MouseEvent& event)
{
    SxTool::canvasMouseDown (event);
    lastPosition = event.position;
}

void SxPanTool::canvasMouseDrag (const MouseEvent& event)
{
    SxTool::canvasMouseDrag (event);

    if (documentView == nullptr || documentView->getActiveMouseEvents().size() > 1)
        return;

    const auto movement = event.position - lastPosition;
    lastPosition = event.position;
    documentView->panBy ({ movement.x, movement.y });
}
